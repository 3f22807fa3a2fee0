import { expo, nativeModule } from './nativeModules'
import { phone } from './phone'

// The rest of what a phone has, each as small as the app allows.

nativeModule('ExpoSecureStore', {
  getValueWithKeyAsync: async (key: string) => phone.secrets.get(key) ?? null,
  setValueWithKeyAsync: async (value: string, key: string) => void phone.secrets.set(key, value),
  deleteValueWithKeyAsync: async (key: string) => void phone.secrets.delete(key),
})

const UNPLUGGED = 1
const CHARGING = 2
nativeModule('ExpoBattery', {
  isSupported: true,
  getBatteryLevelAsync: async () => phone.battery.level,
  getBatteryStateAsync: async () => (phone.battery.charging ? CHARGING : UNPLUGGED),
  isBatteryOptimizationEnabledAsync: async () => phone.battery.optimized,
})

nativeModule('ExpoClipboard', {
  setStringAsync: async (text: string) => {
    phone.clipboard = text
    return true
  },
})
nativeModule('ExpoSharing', {
  isAvailableAsync: async () => true,
  shareAsync: async (uri: string) => void phone.shared.push(uri),
})
nativeModule('ExpoHaptics', { impactAsync: async () => {}, notificationAsync: async () => {} })
nativeModule('ExpoKeepAwake', { activate: async () => {}, deactivate: async () => {} })
nativeModule('ExpoSystemUI', { setBackgroundColorAsync: async () => {} })
nativeModule('ExpoWebBrowser', {
  openBrowserAsync: async (url: string) => {
    phone.shared.push(url)
    return { type: 'opened' }
  },
})
nativeModule('ExpoSplashScreen', { preventAutoHideAsync: async () => true, hide: () => {}, setOptions: () => {} })
nativeModule('ExpoFontLoader', { loadAsync: async () => {}, getLoadedFonts: () => [] })
nativeModule('ExpoAsset', { downloadAsync: async (url: string) => url })

for (const name of ['ExponentAccelerometer', 'ExpoBarometer']) {
  nativeModule(name, { isAvailableAsync: async () => true, setUpdateInterval: () => {} })
}

/** Plays without a sound. */
class Player extends expo.SharedObject {
  playing = false
  currentTime = 0
  duration = 30
  playbackRate = 1
  play() {
    this.playing = true
  }
  pause() {
    this.playing = false
  }
  async seekTo(seconds: number) {
    this.currentTime = seconds
  }
  setPlaybackRate(rate: number) {
    this.playbackRate = rate
  }
  replace() {}
  async replaceAsync() {}
  remove() {}
}
class Recorder extends expo.SharedObject {
  async prepareToRecordAsync() {}
}
nativeModule('ExpoAudio', { AudioPlayer: Player, AudioRecorder: Recorder, setAudioModeAsync: async () => {} })
nativeModule('ExpoVideo', { VideoPlayer: Player, VideoThumbnail: class {}, isPictureInPictureSupported: () => false })
