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

/** A page can't open the browser's settings, only say where they are. */
export const openAppSettings = async (): Promise<void> => window.alert('浏览器里的权限，点地址栏左侧的图标更改。')
