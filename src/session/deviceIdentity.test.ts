/*
 * Checks how the device id and the asset number are made, kept and read back when the secure store
 * works or fails. Tests that depend on remembered state go through `start`, which loads fresh
 * modules and hands them the secrets of the run before. The pure functions are imported once and
 * called directly.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { createDeviceId, isUsableDeviceId, normalizeAssetNo, randomHex } from './deviceIdentity'

const KEY = 'ranvik-device-id'
const ASSET_KEY = 'ranvik-asset-no'

let secrets = new Map<string, string>()

/** Starts the app again on the same phone. */
async function start() {
  // Without this the imports below would return the modules already loaded, with whatever they
  // remember from the run before.
  vi.resetModules()
  const phone = await import('../../test/platform/secureStore')
  for (const [key, value] of secrets) phone.secrets.set(key, value)
  // From here on `secrets` is the live map of the new run, so tests see what the app writes and
  // the next start copies it.
  secrets = phone.secrets
  return { failing: phone.failing, ...(await import('./deviceIdentity')) }
}

beforeEach(() => {
  secrets = new Map()
})

describe('the device id', () => {
  test('is made once, the same for all who ask at the same time, and stays', async () => {
    const first = await start()
    const ids = await Promise.all([first.getOrCreateDeviceId(), first.getOrCreateDeviceId()])
    expect(ids[0]).toMatch(/^dev-android-[0-9a-f]{16}$/)
    expect(ids[1]).toBe(ids[0])
    expect(await (await start()).getOrCreateDeviceId()).toBe(ids[0])
  })

  test('a failed read lends a temporary one and leaves the permanent one alone', async () => {
    secrets.set(KEY, 'dev-android-00000000000000aa')
    const app = await start()
    app.failing.read = true
    const temporary = await app.getOrCreateDeviceId()
    expect(temporary).toMatch(/^dev-android-[0-9a-f]{16}$/)
    app.failing.read = false
    // The store can be read again, yet the id stays the same until the app restarts.
    expect(await app.getOrCreateDeviceId()).toBe(temporary)
    expect(await (await start()).getOrCreateDeviceId()).toBe('dev-android-00000000000000aa')
  })

  test('one that is no device id is replaced', async () => {
    secrets.set(KEY, 'ranvik-production-android')
    const id = await (await start()).getOrCreateDeviceId()
    expect(secrets.get(KEY)).toBe(id)
  })

  // The longest usable id has 128 characters, 4 for `dev-` and 124 after it. Spaces around an id
  // aren't trimmed away but make it unusable.
  test.each([
    ['dev-1234', true],
    ['  dev-123  ', false],
    [`dev-${'a'.repeat(124)}`, true],
    [`dev-${'a'.repeat(125)}`, false],
    ['device-12345', false],
    [null, false],
  ])('%j is usable: %j', (id, usable) => {
    expect(isUsableDeviceId(id)).toBe(usable)
  })

  test.each([
    ['Android 15', 'dev-android15-0123456789abcdef'],
    ['', 'dev-unknown-0123456789abcdef'],
    ['安卓', 'dev-unknown-0123456789abcdef'],
  ])('names the platform %j', (platform, id) => {
    expect(createDeviceId(platform, '0123456789abcdef0123')).toBe(id)
  })

  test('its digits are padded', () => {
    // Each draw gives eight digits: 0 becomes 00000000, and 0.5 of 2^32 becomes 80000000.
    const draws = [0, 0.5]
    expect(randomHex(16, () => draws.shift() ?? 1)).toBe('0000000080000000')
  })
})

describe('the asset number', () => {
  test('is kept as it stands on the label, and removed by an empty text', async () => {
    const app = await start()
    expect(await app.setAssetNo(' rv-t 0101\u3000')).toBe('RV-T0101')
    const next = await start()
    expect(await next.getAssetNo()).toBe('RV-T0101')
    expect(await next.setAssetNo('  ')).toBeNull()
    expect(secrets.has(ASSET_KEY)).toBe(false)
  })

  test('a failed read counts only for the moment', async () => {
    secrets.set(ASSET_KEY, 'RV-T-0101')
    const app = await start()
    app.failing.read = true
    expect(await app.getAssetNo()).toBeNull()
    app.failing.read = false
    // Unlike the temporary device id, the null of a failed read isn't remembered.
    expect(await app.getAssetNo()).toBe('RV-T-0101')
  })

  test('has at most 64 characters', () => {
    expect(normalizeAssetNo('a'.repeat(70))).toBe('A'.repeat(64))
    expect(normalizeAssetNo(12)).toBeNull()
  })
})
