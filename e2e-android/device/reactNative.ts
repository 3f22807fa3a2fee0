/*
 * Fills React Native's NativeModules with answers drawn from the phone state. Calls that the app
 * awaits go through answering, so they stay unanswered once the run has ended. Opened links,
 * shared messages, settings and intents all land in phone.shared, where a journey can check them.
 * The listener methods are empty, as turnTo emits the app state event itself.
 */
import { NativeModules } from 'react-native'
import { nativeModule } from './nativeModules'
import { checkPermission, requestPermission } from './permissions'
import { phone } from './phone'
import { answering } from './run'

// What React Native itself asks the phone for.

/** A phone of common size. */
const SCREEN = { width: 360, height: 740, scale: 3, fontScale: 1 }

/** Schemes of the apps on this phone. */
const APPS = /^(https?|tel|mailto|geo|androidamap|baidumap|market):/

const isNotifications = (permission: string) => permission === 'android.permission.POST_NOTIFICATIONS'

Object.assign(NativeModules, {
  DeviceInfo: { getConstants: () => ({ Dimensions: { window: SCREEN, screen: SCREEN } }) },
  AppState: {
    getConstants: () => ({ initialAppState: phone.state }),
    getCurrentAppState: (tell: (state: object) => void) => tell({ app_state: phone.state }),
    addListener() {},
    removeListeners() {},
  },
  Appearance: {
    getColorScheme: () => phone.colorScheme,
    setColorScheme() {},
    addListener() {},
    removeListeners() {},
  },
  IntentAndroid: {
    getInitialURL: answering(async () => phone.link),
    canOpenURL: answering(async (url: string) => APPS.test(url)),
    openURL: answering(async (url: string) => {
      // Thrown before the push, so a link that no app takes leaves no trace in phone.shared.
      // canOpenURL tests the same pattern, so the two agree.
      if (!APPS.test(url)) throw new Error(`Could not open URL '${url}': No Activity found to handle Intent`)
      phone.shared.push(url)
    }),
    openSettings: answering(async () => void phone.shared.push('settings')),
    sendIntent: answering(async (action: string) => void phone.shared.push(action)),
  },
  PermissionsAndroid: {
    checkPermission: answering(
      async (one: string) => isNotifications(one) && (await checkPermission('notifications')).granted,
    ),
    requestPermission: answering(async (one: string) => {
      // Any name but the one for notifications is asked for as location. A refusal is 'denied'
      // while canAskAgain holds, and 'never_ask_again' after that.
      const { granted, canAskAgain } = await requestPermission(isNotifications(one) ? 'notifications' : 'location')
      return granted ? 'granted' : canAskAgain ? 'denied' : 'never_ask_again'
    }),
  },
  ShareModule: {
    share: answering(async ({ message }: { message: string }) => {
      phone.shared.push(message)
      return { action: 'sharedAction' }
    }),
  },
})

/** To the home screen or a dialog of the system's, or back from there. */
export function turnTo(state: typeof phone.state): void {
  // Set before the event goes out, so a listener that asks getCurrentAppState gets the new state.
  phone.state = state
  require('react-native').DeviceEventEmitter.emit('appStateDidChange', { app_state: state })
}

nativeModule('ExpoLinking', { getLinkingURL: () => phone.link })
