import Constants from 'expo-constants'
import { Platform } from 'react-native'

const config = Constants.expoConfig

/** A browser isn't told Android's. On the desk it stands in for a phone, one that is offered every new version. */
const deskVersionCode = process.env.EXPO_PUBLIC_DEVELOPMENT === '1' ? 1 : null

/** What this build was made with, see app.config.ts. */
export const buildSettings = {
  versionName: config?.version ?? '',
  androidVersionCode: config?.android?.versionCode ?? deskVersionCode,
  packageId: config?.android?.package ?? '',
  extra: config?.extra as Record<string, unknown> | undefined,
}

/** "android", "ios" or "web". */
export const platformName: string = Platform.OS
export const systemVersion: string = String(Platform.Version ?? '')

const constants = Platform.constants as { Brand?: string; Model?: string } | undefined

/** Empty where the system doesn't tell. */
export const deviceModel = { brand: constants?.Brand, model: constants?.Model }

/** The address that a browser loaded the app from; none on a phone. */
export const pageOrigin: string | null = Platform.OS === 'web' ? window.location.origin : null
