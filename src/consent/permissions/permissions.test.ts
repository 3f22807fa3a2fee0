/*
 * Checks the step rule by itself, then the request functions end to end, with a scripted phone, a
 * settable clock and a test secure store in place of the device. A request waits at the app's own
 * prompt, so a test starts it without awaiting, answers through the prompt store and only then
 * awaits the result. Phone, clock, stored refusals and open prompt are shared by the tests and put
 * back before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { DevicePermission, PermissionStatus } from '@/platform/permissions'
import { failing, secrets } from '../../../test/platform/secureStore'
import { usePermissionPrompt } from './permissionPrompt'
import { DENIAL_QUIET_MS, nextPermissionStep } from './permissionRules'
import {
  ensurePermission,
  requestCameraWithRationale,
  requestLocationWithRationale,
  requestNotificationsWithRationale,
} from './permissions'

const HOUR = 3600_000
const NOW = 1_900_000_000_000

/**
 * Mock factories are hoisted above the imports, so the state they use has to be hoisted too. Tests
 * move the time by changing this one object, which the mocked clock reads at each call.
 */
const clock = vi.hoisted(() => ({ time: 0 }))
vi.mock('@/platform/clock', () => ({ now: () => clock.time }))

/** The phone: what each permission is at, and how the user answers the system's own request. */
const phone = vi.hoisted(() => {
  type Device = { status: { granted: boolean; canAskAgain: boolean }; userAllows: boolean; asked: number }
  const device = (): Device => ({ status: { granted: false, canAskAgain: true }, userAllows: true, asked: 0 })
  return { location: device(), camera: device(), photos: device(), notifications: device() }
})

vi.mock('@/platform/permissions', () => {
  // Looks the device up at each call, so a test can swap its status between two requests.
  const permission = (name: keyof typeof phone): DevicePermission => ({
    check: async () => phone[name].status,
    request: async () => {
      phone[name].asked += 1
      // A refusal leaves canAskAgain as it was. The later "settings" step therefore comes from the
      // stored refusal, not from the phone.
      phone[name].status = { ...phone[name].status, granted: phone[name].userAllows }
      return phone[name].status
    },
  })
  return {
    locationPermission: permission('location'),
    cameraPermission: permission('camera'),
    albumWritePermission: permission('photos'),
    notificationPermission: permission('notifications'),
  }
})

const prompt = () => usePermissionPrompt.getState().pending

/** Waits for the prompt, tells what it was and answers it. */
async function answerPrompt(accepted: boolean): Promise<string> {
  // The prompt opens only after the status check and the read of the stored refusal have resolved,
  // so it is polled for. Kind and mode are taken before the answer, which sets pending back to
  // null.
  const { kind, mode } = await vi.waitUntil(prompt)
  usePermissionPrompt.getState().answer(accepted)
  return `${mode} ${kind}`
}

beforeEach(() => {
  clock.time = NOW
  for (const device of Object.values(phone)) {
    Object.assign(device, { status: { granted: false, canAskAgain: true }, userAllows: true, asked: 0 })
  }
  Object.assign(failing, { read: false, write: false, delete: false })
  secrets.clear()
  // Settles a prompt that an earlier test left open, so that it can't be mistaken for the next
  // test's.
  usePermissionPrompt.getState().answer(false)
})

const open: PermissionStatus = { granted: false, canAskAgain: true }
const closed: PermissionStatus = { granted: false, canAskAgain: false }

// The quiet time counts in both directions and its end is exclusive: 47 h is still inside, exactly
// 48 h is out. One hour ahead is a distance of 1 h and stays quiet, while 720 h ahead is beyond 48
// h and is ignored. Granted wins over everything else.
test.each<[string, PermissionStatus, number | null, string]>([
  ['never refused', open, null, 'explain'],
  ['refused 47 h ago', open, NOW - 47 * HOUR, 'settings'],
  ['refused 48 h ago', open, NOW - DENIAL_QUIET_MS, 'explain'],
  ['refused at a time to come', open, NOW + HOUR, 'settings'],
  ['refused by a clock that was far ahead', open, NOW + 720 * HOUR, 'explain'],
  ['the system asks no more', closed, null, 'settings'],
  ['granted since the refusal', { granted: true, canAskAgain: false }, NOW - HOUR, 'granted'],
])('%s: %j after %j leads to "%s"', (_, status, refusedAt, step) => {
  expect(nextPermissionStep(status, refusedAt, NOW)).toBe(step)
})

test('the app explains, the system asks, and the next call goes straight on', async () => {
  const first = requestCameraWithRationale()
  expect(await answerPrompt(true)).toBe('explain camera')
  expect(await first).toBe(true)
  // Nobody answers a prompt here: the check already says granted, so the call returns before
  // asking.
  expect(await requestCameraWithRationale()).toBe(true)
  expect(phone.camera.asked).toBe(1)
})

test('who puts it off is asked again; who refuses the system is led to the settings for 48 hours', async () => {
  phone.camera.userAllows = false
  const putOff = requestCameraWithRationale()
  await answerPrompt(false)
  expect(await putOff).toBe(false)
  // Putting off the app's explanation ends the request before the system is involved, and no
  // refusal is stored. That is why the next call explains again.
  expect(phone.camera.asked).toBe(0)

  const refused = requestCameraWithRationale()
  expect(await answerPrompt(true)).toBe('explain camera')
  expect(await refused).toBe(false)
  expect(secrets.get('ranvik-permission-denied-camera')).toBe(String(NOW))

  const soon = requestCameraWithRationale()
  expect(await answerPrompt(true)).toBe('settings camera')
  // Accepting the settings prompt still gives false, since the request doesn't wait for what the
  // user changes there.
  expect(await soon).toBe(false)

  clock.time = NOW + DENIAL_QUIET_MS
  phone.camera.userAllows = true
  const later = requestCameraWithRationale()
  expect(await answerPrompt(true)).toBe('explain camera')
  expect(await later).toBe(true)
  // A grant deletes the stored refusal.
  expect(secrets.size).toBe(0)
})

test('refused notifications are not brought up again before 48 hours have passed', async () => {
  phone.notifications.userAllows = false
  const refused = requestNotificationsWithRationale()
  await answerPrompt(true)
  expect(await refused).toBe(false)
  // With quietWhenDenied the "settings" step returns false without a prompt, so this call ends
  // unanswered.
  expect(await requestNotificationsWithRationale()).toBe(false)
  expect(prompt()).toBeNull()
  clock.time = NOW + DENIAL_QUIET_MS
  requestNotificationsWithRationale()
  expect(await answerPrompt(false)).toBe('explain notifications')
})

test("the location request ends with the system's whole status, whatever was chosen", async () => {
  const coarse = { granted: true, canAskAgain: true, android: { accuracy: 'coarse' } }
  const putOff = requestLocationWithRationale()
  await answerPrompt(false)
  expect(await putOff).toEqual(open)
  // Granted in the system settings meanwhile.
  phone.location.status = coarse
  // Already granted, so no prompt opens, and the accuracy comes through because the status is
  // checked afresh at the end.
  expect(await requestLocationWithRationale()).toEqual(coarse)
})

test('of two features asking at once the later one is heard', async () => {
  const camera = requestCameraWithRationale()
  // The camera prompt has to be open first. The location request then displaces it, and ask()
  // answers the displaced one with false.
  await vi.waitUntil(prompt)
  const location = requestLocationWithRationale()
  expect(await camera).toBe(false)
  expect(await answerPrompt(true)).toBe('explain location')
  expect((await location).granted).toBe(true)
  expect(phone.camera.asked).toBe(0)
})

test('a secure store that fails changes nothing; a phone that fails is reported', async () => {
  Object.assign(failing, { read: true, write: true, delete: true })
  const allowed = requestCameraWithRationale()
  await answerPrompt(true)
  // An unreadable refusal counts as none, and a failed delete after the grant is swallowed.
  expect(await allowed).toBe(true)
  const broken: DevicePermission = { check: () => Promise.reject(new Error('no service')), request: async () => open }
  // A rejected check isn't caught and reaches the caller before any prompt opens.
  await expect(ensurePermission('photos', broken)).rejects.toThrow('no service')
})
