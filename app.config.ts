import type { ConfigContext, ExpoConfig } from 'expo/config'

// The build's settings. Server settings come from the environment, so that each deployment makes its own build;
// none of them is secret. `EXPO_PUBLIC_DEVELOPMENT=1` makes a development build, which may talk to a local server.

const env = process.env
const development = env.EXPO_PUBLIC_DEVELOPMENT === '1'

export default (_: ConfigContext): ExpoConfig => ({
  name: 'Ranvik',
  slug: 'ranvik-mobile',
  version: '1.18.0',
  scheme: 'ranvik',
  orientation: 'default',
  userInterfaceStyle: 'automatic',
  icon: './assets/icon.png',
  android: {
    package: 'com.ranvik.mobile',
    versionCode: 85,
    predictiveBackGestureEnabled: false,
  },
  web: { bundler: 'metro', output: 'single', favicon: './assets/icon.png', name: 'Ranvik', lang: 'zh-CN' },
  plugins: [
    ['expo-router', { asyncRoutes: { web: 'production', default: false }, sitemap: false }],
    'expo-secure-store',
    'expo-web-browser',
  ],
  experiments: { typedRoutes: true },
  extra: {
    pushEnabled: true,
    apiBaseUrl: env.RANVIK_API_BASE_URL ?? (development ? undefined : 'https://www.ranvik.example'),
    exploreApiBaseUrl: env.RANVIK_EXPLORE_API_BASE_URL,
    releaseFallbackBaseUrl: env.RANVIK_RELEASE_FALLBACK_BASE_URL ?? 'https://www.ranvik-test.example',
    productionDomain: env.RANVIK_PRODUCTION_DOMAIN ?? 'ranvik.example',
    testDomain: env.RANVIK_TEST_DOMAIN ?? 'ranvik-test.example',
    ...(env.RANVIK_CHAT_ENABLED === '0' && { chatEnabled: false }),
    ...(env.RANVIK_CHANNEL && { channel: env.RANVIK_CHANNEL }),
    ...(env.RANVIK_BUILD_ENV && { buildEnv: env.RANVIK_BUILD_ENV }),
    ...(env.RANVIK_BUILD_COMMIT && { buildCommit: env.RANVIK_BUILD_COMMIT }),
  },
})
