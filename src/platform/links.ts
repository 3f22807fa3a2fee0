import * as WebBrowser from 'expo-web-browser'
import { Linking } from 'react-native'

/** Opens an https page over the app. */
export async function openInAppBrowser(url: string): Promise<void> {
  await WebBrowser.openBrowserAsync(url)
}

/** Hands a link ("tel:", "mailto:", another app's scheme) to the system. */
export async function openLink(url: string): Promise<void> {
  await Linking.openURL(url)
}

/** The app's own page in the system settings. */
export const openAppSettings = async (): Promise<void> => Linking.openSettings()
