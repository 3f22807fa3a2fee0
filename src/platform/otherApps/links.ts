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

/**
 * Whether an app for a link's scheme is on the phone. The schemes that may be asked for are listed in
 * plugins/androidManifest.js.
 */
export const canOpenLink = (url: string): Promise<boolean> => Linking.canOpenURL(url)

/** The app's own page in the system settings: permissions, notifications, use of the battery. */
export const openAppSettings = async (): Promise<void> => Linking.openSettings()
