import { Linking } from 'react-native'

/** Opens an https page beside the app. */
export async function openInAppBrowser(url: string): Promise<void> {
  await Linking.openURL(url)
}

export async function openLink(url: string): Promise<void> {
  await Linking.openURL(url)
}

/** No page learns which apps are there. */
export const canOpenLink = async (url: string): Promise<boolean> => /^(https?|tel|mailto|sms):/i.test(url)

/** A page can't open the browser's settings. */
export const openAppSettings = async (): Promise<void> => {}
