import { deleteSecret, readSecret, writeSecret } from '@/platform/storage/secureStore'

const DEVICE_ID_KEY = 'ranvik-device-id'
const ASSET_NO_KEY = 'ranvik-asset-no'

export const DEVICE_ID_PREFIX = 'dev'

export const isUsableDeviceId = (value: unknown): value is string => {
  if (typeof value !== 'string') return false
  const id = value.trim()
  return id.length >= 8 && id.length <= 128 && id.startsWith(`${DEVICE_ID_PREFIX}-`)
}

export function createDeviceId(platform: string, hex: string): string {
  const name = platform.toLowerCase().replace(/[^a-z0-9]/g, '') || 'unknown'
  return `${DEVICE_ID_PREFIX}-${name}-${hex.slice(0, 16)}`
}

/** `source` gives numbers in [0, 1). */
export function randomHex(length: number, source: () => number = Math.random): string {
  let text = ''
  while (text.length < length) {
    text += Math.floor(source() * 2 ** 32)
      .toString(16)
      .padStart(8, '0')
  }
  return text.slice(0, length)
}

let deviceId: Promise<string> | null = null

/** The installation's one id, the same for everybody who asks. Never fails. */
export function getOrCreateDeviceId(): Promise<string> {
  deviceId ??= loadDeviceId()
  return deviceId
}

async function loadDeviceId(): Promise<string> {
  const fresh = createDeviceId('android', randomHex(16))
  try {
    const stored = await readSecret(DEVICE_ID_KEY)
    if (isUsableDeviceId(stored)) return stored
  } catch {
    // The permanent id may be there all the same: this run goes on with another one and writes nothing.
    return fresh
  }
  await writeSecret(DEVICE_ID_KEY, fresh).catch(() => {})
  return fresh
}

export const normalizeAssetNo = (value: unknown): string | null =>
  typeof value === 'string' ? value.replace(/\s/g, '').toUpperCase().slice(0, 64) || null : null

/** Undefined until it was read. */
let assetNo: string | null | undefined

/** The label on a device that the event platform lends out. Rejects while it can't be read. */
export async function readAssetNo(): Promise<string | null> {
  if (assetNo === undefined) {
    const stored = normalizeAssetNo(await readSecret(ASSET_NO_KEY))
    // A change that was made meanwhile holds.
    if (assetNo === undefined) assetNo = stored
  }
  return assetNo
}

export const getAssetNo = (): Promise<string | null> => readAssetNo().catch(() => null)

/** An empty text removes it. */
export async function setAssetNo(value: unknown): Promise<string | null> {
  const number = normalizeAssetNo(value)
  assetNo = number
  await (number === null ? deleteSecret(ASSET_NO_KEY) : writeSecret(ASSET_NO_KEY, number)).catch(() => {})
  return number
}
