// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useLiveJourney } from '@/explore/liveJourney'
import { changeUserBy, useAuthStore } from '@/session/authStore'
import { AppDialogHost } from '@/ui/dialogs/AppDialogHost'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { LINYUAN, restoreDrives, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { failing } from '../../../test/platform/secureStore'
import { checkDeletion } from '../deletion/deletionCheck'
import { ProfileScreen } from '../profile/ProfileScreen'
import { leave, signOut } from './signOut'

/**
 * The mock factory below is lifted above the imports, so the object that it shares with the tests
 * has to be hoisted as well. Tests set the flags, and the fake functions read and change them.
 */
const drive = vi.hoisted(() => ({ isRecorded: false, isStage: false }))
vi.mock('@/capture/recordedDrive', () => ({
  isDriveRecorded: () => drive.isRecorded,
  doesSelectionEndDrive: () => drive.isRecorded && !drive.isStage,
  stopRecording: async () => {
    drive.isRecorded = false
  },
  // isStage outlasts stopRecording, which is how a stage comes back. For any other drive this
  // copies false, and the recording stays stopped.
  resumeStage: () => {
    drive.isRecorded = drive.isStage
  },
}))

const server = devServer()
const auth = () => useAuthStore.getState()
const press = async (label: string) => fireEvent.click(await screen.findByText(label))
/**
 * Read from the store, so it works with or without a rendered AppDialogHost.
 */
const dialogs = () => useDialogStore.getState().queue.map(({ title }) => title)

beforeEach(async () => {
  server.state.reset()
  server.moods.calm()
  Object.assign(drive, { isRecorded: false, isStage: false })
  usePrivacyStore.setState({ status: 'agreed' })
  // A question left over from one test would be counted in the next.
  useDialogStore.setState({ queue: [] })
  await signIn(LINYUAN)
  await restoreDrives('user-linyuan')
})
afterEach(cleanup)

test('nothing is lost: one tap signs out', async () => {
  expect(await signOut()).toBe(true)
  expect(dialogs()).toEqual([])
})

test('photos that are only on this phone are named before somebody leaves it', async () => {
  const photo = { id: 'p1', status: 'ready' }
  const { photoState } = await import('@/capture/photos/photoState')
  // Two photos, one of them uploaded already, so the message has to say 1 and not 2.
  photoState.setState({ userId: 'user-linyuan', records: [photo, { ...photo, status: 'uploaded' }] as never })
  render(<AppDialogHost />)
  const leaves = signOut()
  await screen.findByText(/^1 张赛段照片只存在这台手机上/)
  await press('仍要退出')
  expect(await leaves).toBe(true)
  // The photo store outlives the test; left filled, it would make later sign-outs ask as well.
  photoState.setState({ userId: null, records: [] })
})

test('during a drive it asks; staying changes nothing, leaving stops the recording', async () => {
  drive.isRecorded = true
  render(<AppDialogHost />)
  const stays = signOut()
  await screen.findByText(/轨迹会停下来/)
  await press('取消')
  expect(await stays).toBe(false)
  // Both halves matter: the question alone must neither stop the recording nor touch the session.
  expect([drive.isRecorded, auth().session !== null]).toEqual([true, true])

  const leaves = signOut()
  await press('仍要退出')
  expect(await leaves).toBe(true)
  expect([drive.isRecorded, auth().session]).toEqual([false, null])
})

test('on a stage it says that the driver can not end it once somebody else has signed in', async () => {
  Object.assign(drive, { isRecorded: true, isStage: true })
  render(<AppDialogHost />)
  const stays = signOut()
  await screen.findByText(/别人先登录，这一段就接不上，也不能在手机上结束/)
  await press('取消')
  expect(await stays).toBe(false)
})

test('the recording stops also where the rest of the sign-out can not be loaded', async () => {
  // Unlike vi.mock this isn't hoisted: it applies to imports made from here on. The throwing
  // factory makes loading fail the way a lost connection would.
  vi.doMock('./lastSending', () => {
    throw new Error('no network')
  })
  drive.isRecorded = true
  render(<AppDialogHost />)
  const leaves = signOut()
  await press('仍要退出')
  // Leaving still succeeds without the sending step, and the recording must not run on under a
  // user who has left.
  expect([await leaves, drive.isRecorded]).toEqual([true, false])
  vi.doUnmock('./lastSending')
})

test('two quick taps during a journey ask once', async () => {
  useLiveJourney.setState({ live: { userId: 'user-linyuan', routeName: '黑戈壁', isPaused: false } })
  render(<AppDialogHost />)
  // Both calls are made before anything is awaited, like two taps in a row. They share one dialog,
  // and its single answer settles both promises.
  const taps = [signOut(), signOut()]
  await screen.findByText(/轨迹会停下来/)
  expect(dialogs()).toHaveLength(1)
  await press('取消')
  expect(await Promise.all(taps)).toEqual([false, false])
  useLiveJourney.setState({ live: null })
  await auth().logout()
})

test('who is not signed in has nothing to lose, and is asked nothing', async () => {
  await auth().logout()
  // With a session this would bring up the question about the network; without one there is
  // nothing to warn of.
  server.moods.unreachable()
  expect(await signOut()).toBe(true)
  expect(dialogs()).toEqual([])
})

test('without a network it says what can not be read until there is one', async () => {
  server.moods.unreachable()
  // The auth store has to try the server once before it knows that there is no connection.
  await auth().revalidate()
  render(<AppDialogHost />)
  const stays = signOut()
  await screen.findByText(/在那之前看不了路书/)
  await press('取消')
  expect([await stays, auth().session !== null]).toEqual([false, true])
})

test('an expired login is renewed by its driver without an end to the drive', async () => {
  drive.isRecorded = true
  // The tokens die on the server only. revalidate() lets the phone find out, and the session stays
  // in place with its user.
  server.state.accounts.revokeTokens()
  await auth().revalidate()
  render(<ProfileScreen />)
  await press('登录已过期，点这里重新登录')
  // Dismissing the form once shows that the row can open it again.
  await press('暂不登录')
  await press('登录已过期，点这里重新登录')
  // The old session is still there while the form is open, so the drive keeps its owner until the
  // new login arrives.
  expect(auth().session?.user.id).toBe('user-linyuan')
  fireEvent.change(screen.getByPlaceholderText('邮箱或手机号'), { target: { value: LINYUAN } })
  fireEvent.change(screen.getByPlaceholderText('密码'), { target: { value: 'ranvik-demo' } })
  fireEvent.click(screen.getByRole('checkbox'))
  await press('继续')
  await screen.findByText('老林在路上')
  expect(screen.queryByText(/登录已过期/)).toBeNull()
  expect([drive.isRecorded, dialogs()]).toEqual([true, []])
})

test.each([
  ['取消', 'user-linyuan', true],
  ['仍要退出', 'user-suhe', false],
])(
  'who signs in again with another account’s number is asked on a stage first: %s',
  async (choice, userId, isRecorded) => {
    Object.assign(drive, { isRecorded: true, isStage: true })
    server.state.accounts.revokeTokens()
    await auth().revalidate()
    // Gives the auth store the function to run before another account takes over, so a login goes
    // through the same question as the sign-out button.
    changeUserBy(leave)
    render(<AppDialogHost />)
    // Not awaited yet, because the login waits for the answer. The catch keeps a login that is
    // turned down from failing the test; the session checked below tells the outcome.
    const signsIn = auth()
      .login({ identity: SUHE, password: 'ranvik-demo' })
      .catch(() => {})
    await screen.findByText(/别人先登录，这一段就接不上/)
    // While the question is open nothing has changed hands: old user, recording still on.
    expect([auth().session?.user.id, drive.isRecorded]).toEqual(['user-linyuan', true])
    await press(choice)
    await signsIn
    expect([auth().session?.user.id, drive.isRecorded]).toEqual([userId, isRecorded])
    await auth().logout()
  },
)

test('the stage is recorded again when the phone keeps the session', async () => {
  Object.assign(drive, { isRecorded: true, isStage: true })
  render(<AppDialogHost />)
  // The recording is stopped before the session is deleted, so when the deletion fails the stage
  // has to be resumed.
  failing.delete = true
  const stays = signOut()
  await press('仍要退出')
  await screen.findByText('退出登录没有成功')
  // beforeEach doesn't reset this flag, so it is put back here for the tests that follow.
  failing.delete = false
  expect([await stays, drive.isRecorded]).toEqual([false, true])
})

test('an account on its way out is asked about until its owner has chosen, and the question goes with its user', async () => {
  await auth().logout()
  await signIn(SUHE)
  server.state.deletions.request('user-suhe')
  // Refuses only the first request, so the dialog can appear only if the check is repeated.
  server.moods.refuse(503, { path: '/account/deletion', times: 1 })
  // Only these two timers are faked, and the five-second steps below carry the check to its next
  // try without real waiting.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const end = checkDeletion(auth().session?.accessToken ?? '')
  try {
    await vi.waitFor(async () => {
      await vi.advanceTimersByTimeAsync(5000)
      expect(dialogs()).toEqual(['账号正在注销中'])
    })
  } finally {
    // In finally, so that a failed expectation doesn't leave faked timers to the later tests.
    vi.useRealTimers()
  }
  drive.isRecorded = true
  render(<AppDialogHost />)
  await press('退出')
  await screen.findByText(/轨迹会停下来/)
  await press('取消')
  // Staying because of the drive doesn't settle the deletion, so its question has to come back.
  await waitFor(() => expect(dialogs()).toEqual(['账号正在注销中']))
  // Ends the check, which must also take its open question away.
  end()
  await waitFor(() => expect(dialogs()).toEqual([]))
})
