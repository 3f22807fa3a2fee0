// biome-ignore lint/correctness/useReactNativePlatformComponents: the browser has a module of its own.
import { PermissionsAndroid, Platform } from 'react-native'

export interface PermissionStatus {
  granted: boolean
  /** False once the system no longer shows its request. */
  canAskAgain: boolean
}

export interface LocationPermissionStatus extends PermissionStatus {
  android?: { accuracy: 'fine' | 'coarse' | 'none' }
}

export interface DevicePermission<Status extends PermissionStatus = PermissionStatus> {
  check(): Promise<Status>
  /** Lets the system ask. */
  request(): Promise<Status>
}

/** While the app is in the foreground. */
export const locationPermission: DevicePermission<LocationPermissionStatus> = {
  check: async () => (await import('expo-location')).getForegroundPermissionsAsync(),
  request: async () => (await import('expo-location')).requestForegroundPermissionsAsync(),
}

export const cameraPermission: DevicePermission = {
  check: async () => (await import('expo-camera')).Camera.getCameraPermissionsAsync(),
  request: async () => (await import('expo-camera')).Camera.requestCameraPermissionsAsync(),
}

/** Saving pictures to the album, never reading it. */
export const albumWritePermission: DevicePermission = {
  check: async () => (await import('expo-media-library')).getPermissionsAsync(true),
  request: async () => (await import('expo-media-library')).requestPermissionsAsync(true),
}

/** Android 13; earlier systems show notifications without being asked. */
const NOTIFICATIONS_ASKED_SINCE_API = 33
const notificationsNeedPermission = Number(Platform.Version) >= NOTIFICATIONS_ASKED_SINCE_API
const POST_NOTIFICATIONS = 'android.permission.POST_NOTIFICATIONS'

// The system's check doesn't tell whether it would still ask.
const notificationStatus = (granted: boolean): PermissionStatus => ({ granted, canAskAgain: true })

export const notificationPermission: DevicePermission = {
  check: async () =>
    notificationStatus(!notificationsNeedPermission || (await PermissionsAndroid.check(POST_NOTIFICATIONS))),
  request: async () =>
    notificationStatus(
      !notificationsNeedPermission || (await PermissionsAndroid.request(POST_NOTIFICATIONS)) === 'granted',
    ),
}
