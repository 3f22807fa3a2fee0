import type { ExpoConfig } from 'expo/config'
import { version } from './package.json'

// The build's settings. Those of a deployment come from the environment, see the README; none of them is secret.
// `EXPO_PUBLIC_DEVELOPMENT=1` makes a development build, which needs none and may talk to a local server.

const env = process.env
const development = env.EXPO_PUBLIC_DEVELOPMENT === '1'

/** Who runs the service, for the policy documents: the members of src/consent/policies/operator.ts. */
function readOperator(): Record<string, unknown> | undefined {
  if (!env.RANVIK_OPERATOR) return undefined
  try {
    return JSON.parse(env.RANVIK_OPERATOR)
  } catch {
    throw new Error('RANVIK_OPERATOR is not JSON.')
  }
}
const operator = readOperator()

const ADDRESSES = ['RANVIK_API_BASE_URL', 'RANVIK_RELEASE_FALLBACK_BASE_URL']
const DOMAINS = ['RANVIK_PRODUCTION_DOMAIN', 'RANVIK_TEST_DOMAIN']
const OPERATOR = ['company', 'address', 'officer', 'phone', 'email', 'site', 'chatSdkRules', 'pushSdkRules']

/** A release without these would show placeholders to its users, or talk to another server than it should. */
function checkRelease(): void {
  const faults = [
    ...ADDRESSES.filter((name) => !env[name]?.trim().startsWith('https://')).map((name) => `${name} (https://…)`),
    ...DOMAINS.filter((name) => !env[name]?.trim()),
    ...OPERATOR.filter((name) => !String(operator?.[name] ?? '').trim()).map((name) => `RANVIK_OPERATOR: "${name}"`),
  ]
  if (faults.length === 0) return
  throw new Error(
    `This release build lacks settings:\n  ${faults.join('\n  ')}\n` +
      'The README describes them. A development build needs none: set EXPO_PUBLIC_DEVELOPMENT=1.',
  )
}
if (!development) checkRelease()

const BACKGROUND = '#0B0B0B'

const CAMERA_TEXT = 'Ranvik需要使用相机，用于在路书执行途中拍摄沿途照片，留作旅程故事素材。'
const PHOTO_TEXTS = {
  photosPermission: 'Ranvik需要访问相册，用来保存你的成绩分享图和途中照片。',
  savePhotosPermission: '允许Ranvik把成绩分享图和途中照片保存到相册。',
}
const PHOTO_PICKER_TEXT = 'Ranvik需要访问相册，用来把你选的照片插进旅程故事。'
const LOCATION_TEXTS = {
  locationWhenInUsePermission: '用于记录你的赛段轨迹、验证航点通过',
  locationAlwaysAndWhenInUsePermission: '赛段进行中即使锁屏也需持续记录轨迹，否则成绩会缺失',
}

const config: ExpoConfig = {
  name: 'Ranvik',
  slug: 'ranvik-mobile',
  version,
  scheme: 'ranvik',
  orientation: 'default',
  userInterfaceStyle: 'automatic',
  icon: './assets/icon.png',
  android: {
    package: 'com.ranvik.mobile',
    versionCode: 85,
    predictiveBackGestureEnabled: false,
    // A reinstalled app would go on with last night's track, and its points would get numbers that the server has.
    allowBackup: false,
    adaptiveIcon: {
      foregroundImage: './assets/adaptive-icon.png',
      monochromeImage: './assets/adaptive-icon-monochrome.png',
      backgroundColor: BACKGROUND,
    },
    permissions: ['android.permission.POST_NOTIFICATIONS'],
    // Never declared, even when a library asks for them.
    blockedPermissions: [
      'android.permission.SYSTEM_ALERT_WINDOW',
      'android.permission.USE_BIOMETRIC',
      'android.permission.USE_FINGERPRINT',
      'android.permission.FOREGROUND_SERVICE',
      'android.permission.FOREGROUND_SERVICE_MEDIA_PLAYBACK',
      'android.permission.RECORD_AUDIO',
      'android.permission.ACTIVITY_RECOGNITION',
      // Pictures are saved, and chosen in the system's own picker, which needs no permission.
      'android.permission.READ_MEDIA_IMAGES',
      'android.permission.READ_MEDIA_VISUAL_USER_SELECTED',
      'android.permission.READ_EXTERNAL_STORAGE',
      // Only for the phone's address in a Wi-Fi network.
      'android.permission.ACCESS_WIFI_STATE',
    ],
  },
  ios: {
    bundleIdentifier: 'com.ranvik.mobile',
    buildNumber: '40',
    supportsTablet: true,
    infoPlist: {
      NSMotionUsageDescription: 'Ranvik用运动传感器读取气压，在比赛工具的倾角海拔里显示海拔。',
      UIBackgroundModes: ['location', 'audio'],
      LSApplicationQueriesSchemes: ['iosamap', 'baidumap', 'qqmap'],
    },
  },
  web: { bundler: 'metro', output: 'single', favicon: './assets/icon.png', name: 'Ranvik', lang: 'zh-CN' },
  plugins: [
    ['expo-router', { asyncRoutes: { web: 'production', default: false }, sitemap: false }],
    [
      'expo-splash-screen',
      { image: './assets/splash-icon.png', imageWidth: 200, resizeMode: 'contain', backgroundColor: BACKGROUND },
    ],
    ['expo-audio', { microphonePermission: false, recordAudioAndroid: false, enableBackgroundPlayback: false }],
    [
      'expo-camera',
      {
        cameraPermission: CAMERA_TEXT,
        microphonePermission: false,
        recordAudioAndroid: false,
        barcodeScannerEnabled: false,
      },
    ],
    [
      'expo-image-picker',
      { photosPermission: PHOTO_PICKER_TEXT, cameraPermission: CAMERA_TEXT, microphonePermission: false },
    ],
    ['expo-location', LOCATION_TEXTS],
    ['expo-media-library', { ...PHOTO_TEXTS, isAccessMediaLocationEnabled: false, granularPermissions: ['photo'] }],
    'expo-secure-store',
    'expo-web-browser',
    './plugins/androidManifest',
    './plugins/releaseSigning',
    './plugins/licences',
  ],
  extra: {
    pushEnabled: true,
    apiBaseUrl: env.RANVIK_API_BASE_URL,
    exploreApiBaseUrl: env.RANVIK_EXPLORE_API_BASE_URL,
    releaseFallbackBaseUrl: env.RANVIK_RELEASE_FALLBACK_BASE_URL ?? 'https://www.ranvik-test.example',
    productionDomain: env.RANVIK_PRODUCTION_DOMAIN ?? 'ranvik.example',
    testDomain: env.RANVIK_TEST_DOMAIN ?? 'ranvik-test.example',
    ...(operator && { operator }),
    ...(env.RANVIK_CHAT_ENABLED === '0' && { chatEnabled: false }),
    ...(env.RANVIK_CHANNEL && { channel: env.RANVIK_CHANNEL }),
    ...(env.RANVIK_BUILD_ENV && { buildEnv: env.RANVIK_BUILD_ENV }),
    ...(env.RANVIK_BUILD_COMMIT && { buildCommit: env.RANVIK_BUILD_COMMIT }),
  },
}

export default config
