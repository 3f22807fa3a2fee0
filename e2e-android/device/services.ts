/*
 * Registers the smaller native modules, from secure storage, battery and sharing to audio and
 * video. Those that keep something for the app write it to phone, so a journey can prepare it and
 * check it afterwards. The open share sheet is the exception: its flag lives in this module, so
 * forgetPhone doesn't reset it.
 */
import { existsSync } from 'node:fs'
import { pathOf } from './files'
import { expo, nativeModule } from './nativeModules'
import { phone } from './phone'
import { wait } from './run'

// The rest of what a phone has, each as small as the app allows.

nativeModule('ExpoSecureStore', {
  getValueWithKeyAsync: async (key: string) => phone.secrets.get(key) ?? null,
  // The value comes before the key here, the other way round than in Map.set.
  setValueWithKeyAsync: async (value: string, key: string) => void phone.secrets.set(key, value),
  deleteValueWithKeyAsync: async (key: string) => void phone.secrets.delete(key),
})

const UNPLUGGED = 1
const CHARGING = 2
nativeModule('ExpoBattery', {
  isSupported: true,
  // Single precision turns 0.8 into 0.800000011920929, so the app can't count on an exact 0.8.
  getBatteryLevelAsync: async () => Math.fround(phone.battery.level),
  getBatteryStateAsync: async () => (phone.battery.charging ? CHARGING : UNPLUGGED),
  isBatteryOptimizationEnabledAsync: async () => phone.battery.optimized,
})

nativeModule('ExpoClipboard', {
  setStringAsync: async (text: string) => {
    phone.clipboard = text
    return true
  },
})

let isSharing = false
/** The share sheet stays open for a while, and there is only one. */
async function share(uri: string): Promise<void> {
  if (isSharing)
    throw Object.assign(new Error('Another share request is being processed now.'), { code: 'ERR_SHARING_IN_PROGRESS' })
  if (!existsSync(pathOf(uri))) throw new Error(`Failed to share the file: ${uri}`)
  // Set only after the file check, so a missing file doesn't leave the sheet marked as open.
  // Nothing is awaited between the test of the flag and this line, so two calls can't both get
  // through.
  isSharing = true
  phone.shared.push(uri)
  // This wait runs on the system's own timer, so the sheet closes after 50 ms even if the app is
  // killed meanwhile.
  await wait(50)
  isSharing = false
}
nativeModule('ExpoSharing', { isAvailableAsync: async () => true, shareAsync: share })
nativeModule('ExpoHaptics', { impactAsync: async () => {}, notificationAsync: async () => {} })
nativeModule('ExpoKeepAwake', {
  // A set of tags: activating one tag twice still takes a single deactivate to let go.
  activate: async (tag: string) => void phone.keptOn.add(tag),
  deactivate: async (tag: string) => void phone.keptOn.delete(tag),
})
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
  /**
   * Playing moves no clock: currentTime changes through seekTo, so a clip doesn't reach its
   * duration by itself.
   */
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
