import { desk } from './desk'
import type { DevicePermission, PermissionStatus } from './permissions'
import { readText, writeText } from './storage/files'

const GRANTED: PermissionStatus = { granted: true, canAskAgain: true }
const OPEN: PermissionStatus = { granted: false, canAskAgain: true }
/** Blocked by the user, or missing in this browser: nothing will ask. */
const CLOSED: PermissionStatus = { granted: false, canAskAgain: false }

const STATUS: Record<PermissionState, PermissionStatus> = { granted: GRANTED, prompt: OPEN, denied: CLOSED }

/**
 * A browser asks when a page touches the service. `touch` does so and tells whether the page was let in; it is
 * null when the browser lacks the service.
 */
function browserPermission(name: 'geolocation' | 'camera', touch: (() => Promise<boolean>) | null): DevicePermission {
  // Not every browser answers for every service; then only asking shows.
  const query = async () => {
    try {
      return await navigator.permissions.query({ name })
    } catch {
      return null
    }
  }
  const check = async () => (touch ? STATUS[(await query())?.state ?? 'prompt'] : CLOSED)

  return {
    check,
    async request() {
      if (!touch) return CLOSED
      const permission = await query()
      // The user's answer is enough: a first position can take minutes.
      const answered = new Promise<false>((resolve) =>
        permission?.addEventListener('change', () => resolve(false), { once: true }),
      )
      return (await Promise.race([touch(), answered])) ? GRANTED : check()
    },
  }
}

const { geolocation, mediaDevices } = navigator as Partial<Navigator>

const touchLocation = (source: Geolocation) =>
  new Promise<boolean>((resolve) =>
    source.getCurrentPosition(
      () => resolve(true),
      (error) => resolve(error.code !== error.PERMISSION_DENIED),
      { maximumAge: Number.POSITIVE_INFINITY },
    ),
  )

async function touchCamera(devices: MediaDevices): Promise<boolean> {
  try {
    const stream = await devices.getUserMedia({ video: true })
    for (const track of stream.getTracks()) track.stop()
    return true
  } catch {
    return false
  }
}

/** The desk's drive and camera need no leave of the browser; they are asked for once all the same, as on a phone. */
function deskPermission(name: 'location' | 'camera'): DevicePermission {
  const answer = `ranvik-desk-${name}`
  return {
    check: async () => ((await readText(answer)) ? GRANTED : OPEN),
    async request() {
      await writeText(answer, 'granted')
      return GRANTED
    },
  }
}

export const locationPermission = desk
  ? deskPermission('location')
  : browserPermission('geolocation', geolocation ? () => touchLocation(geolocation) : null)
export const cameraPermission = desk
  ? deskPermission('camera')
  : browserPermission('camera', mediaDevices ? () => touchCamera(mediaDevices) : null)

/** Pictures are saved as downloads, and the browser version receives no pushes: neither needs to be asked for. */
const notNeeded: DevicePermission = { check: async () => GRANTED, request: async () => GRANTED }
export const albumWritePermission = notNeeded
export const notificationPermission = notNeeded
