import { now } from '@/platform/clock'
import {
  albumWritePermission,
  cameraPermission,
  type DevicePermission,
  type LocationPermissionStatus,
  locationPermission,
  notificationPermission,
} from '@/platform/permissions'
import { deleteSecret, readSecret, writeSecret } from '@/platform/storage/secureStore'
import { usePermissionPrompt } from './permissionPrompt'
import { nextPermissionStep, type PermissionKind } from './permissionRules'

// The only way features ask for a device permission: the app says what it is for, then the system asks.

const refusalKey = (kind: PermissionKind) => `ranvik-permission-denied-${kind}`

async function loadRefusal(kind: PermissionKind): Promise<number | null> {
  const text = await readSecret(refusalKey(kind)).catch(() => null)
  const time = Number(text || Number.NaN)
  return Number.isFinite(time) ? time : null
}

const saveRefusal = (kind: PermissionKind, time: number | null): Promise<void> =>
  (time === null ? deleteSecret(refusalKey(kind)) : writeSecret(refusalKey(kind), String(time))).catch(() => {})

/** Whether the permission is there at the end. With `quietWhenDenied` a refusal isn't brought up again. */
export async function ensurePermission(
  kind: PermissionKind,
  permission: DevicePermission,
  { quietWhenDenied = false } = {},
): Promise<boolean> {
  const { ask } = usePermissionPrompt.getState()
  const step = nextPermissionStep(await permission.check(), await loadRefusal(kind), now())
  if (step === 'granted') return true
  if (step === 'settings') {
    if (!quietWhenDenied) await ask(kind, 'settings')
    return false
  }
  if (!(await ask(kind, 'explain'))) return false
  const { granted } = await permission.request()
  await saveRefusal(kind, granted ? null : now())
  return granted
}

/** The system's status at the end, whatever the user chose: callers also need the accuracy that was granted. */
export async function requestLocationWithRationale(): Promise<LocationPermissionStatus> {
  await ensurePermission('location', locationPermission)
  return locationPermission.check()
}

/**
 * For a user who has given the approximate position only: the system then offers the exact one. It asks no more than
 * twice, after which only its settings help.
 */
export const requestExactLocation = async (): Promise<void> => void (await locationPermission.request())

export const requestCameraWithRationale = (): Promise<boolean> => ensurePermission('camera', cameraPermission)

export const requestAlbumWriteWithRationale = (): Promise<boolean> => ensurePermission('photos', albumWritePermission)

export const requestNotificationsWithRationale = (): Promise<boolean> =>
  ensurePermission('notifications', notificationPermission, { quietWhenDenied: true })
