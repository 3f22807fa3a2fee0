/*
 * Runs the real consent store against a test secure store whose reads, writes and deletes can be
 * made to fail one by one. `secrets` holds what outlives a run and the store's own state what does
 * not, so each case sets both up, plays a restart and looks at the status that comes out.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { failing, secrets } from '../../test/platform/secureStore'
import { requirePrivacyConsent, usePrivacyStore } from './privacyStore'

const KEY = 'ranvik-privacy-consent'
const status = () => usePrivacyStore.getState().status
/**
 * Plays a restart: the state goes back to its initial values while `secrets` keeps what was saved.
 * `load` also forgets that the gate was answered, which `setState` can not reach.
 */
const startAgain = async () => {
  usePrivacyStore.setState(usePrivacyStore.getInitialState())
  await usePrivacyStore.getState().load()
}

beforeEach(async () => {
  // The failures are switched off before the restart below, because its `load` reads the store.
  Object.assign(failing, { read: false, write: false, delete: false })
  secrets.clear()
  await startAgain()
})

test.each([
  ['{"version":"2026-11-12","agreedAt":1}', 'agreed'],
  ['{"version":"2026-11-11","agreedAt":1}', 'needed'],
  ['{"version":"2026-11-12","agreedAt":"1"}', 'needed'],
  ['null', 'needed'],
  ['{', 'needed'],
])('a stored %s reads as %s', async (stored, expected) => {
  secrets.set(KEY, stored)
  await startAgain()
  expect(status()).toBe(expected)
})

test('an agreement that can not be read yet shows no gate, and one that is read late takes it away', async () => {
  await usePrivacyStore.getState().agree()
  failing.read = true
  vi.useFakeTimers()
  try {
    const started = startAgain()
    // After 1500 ms the reading is still being tried, at 3500 ms the gate has come up, and a read
    // that succeeds within the next 5000 ms still turns `needed` into `agreed`.
    await vi.advanceTimersByTimeAsync(1500)
    expect(status()).toBe('loading')
    await vi.advanceTimersByTimeAsync(2000)
    await started
    expect(status()).toBe('needed')
    failing.read = false
    await vi.advanceTimersByTimeAsync(5000)
    expect(status()).toBe('agreed')
  } finally {
    vi.useRealTimers()
  }
})

test('what needs consent asks for it once and goes on after it was given', async () => {
  usePrivacyStore.getState().browse()
  expect(requirePrivacyConsent()).toBe(false)
  expect(usePrivacyStore.getState().promptOpen).toBe(true)
  await usePrivacyStore.getState().agree()
  expect(requirePrivacyConsent()).toBe(true)
  expect(usePrivacyStore.getState().promptOpen).toBe(false)
  await startAgain()
  expect(status()).toBe('agreed')
})

test('browse mode ends with the run', async () => {
  usePrivacyStore.getState().browse()
  await startAgain()
  expect(status()).toBe('needed')
})

test('a withdrawn agreement stays withdrawn when the store refuses to delete it', async () => {
  await usePrivacyStore.getState().agree()
  failing.delete = true
  await usePrivacyStore.getState().revoke()
  expect(status()).toBe('needed')
  await startAgain()
  expect(status()).toBe('needed')
})

test('a withdrawal that the store refuses altogether is tried again', async () => {
  // The clock is faked before `revoke`, so that the timer of the retry is a faked one. The first
  // retry comes after 1000 ms, when the store accepts changes again.
  vi.useFakeTimers()
  await usePrivacyStore.getState().agree()
  Object.assign(failing, { write: true, delete: true })
  await usePrivacyStore.getState().revoke()
  Object.assign(failing, { write: false, delete: false })
  await vi.advanceTimersByTimeAsync(1000)
  vi.useRealTimers()
  await startAgain()
  expect(status()).toBe('needed')
})
