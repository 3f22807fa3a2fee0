/*
 * Plays sign-outs on a simulated phone against the dev server and checks what reaches the server,
 * what is reported as left and whether the track is finished there. A test first records
 * something, often while the server refuses it, then signs out, answers the dialogs straight from
 * their queue and compares the server's state. Time has to be moved on with phone.wait, so the
 * waits are chosen to fall before or after the limits in lastSending.
 */
import { beforeEach, expect, test } from 'vitest'
import { itemIdOf } from '../../../dev-server/events/roadbookRecord'
import type { Roadbook } from '../../../dev-server/events/roadbooks'
import { devServer } from '../../../test/devServer'
import '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'
import { passOf, StagePhone } from '../../../test/stagePhone'

// Organisers hand phones around: what the next user finds on one is never sent again.

const server = devServer()
const phone = freshPhone()
const stage = new StagePhone(phone)
const EVENT = 'event-yadan'
const STAGE = 'stage-yadan-1'

/**
 * Only a type, gone at run time; this file loads the store itself in beforeEach, after
 * stage.enter.
 */
let dialogs: typeof import('@/ui/dialogs/dialogs').useDialogStore

beforeEach(async () => {
  await stage.enter('user-linyuan')
  dialogs = (await import('@/ui/dialogs/dialogs')).useDialogStore
  // The phone's time passes without waiting for code.
  await import('./lastSending')
})

const asked = () => dialogs.getState().queue.map(({ title, message }) => `${title} ${message}`)

async function answer(text: string): Promise<void> {
  const { queue, close } = dialogs.getState()
  // The queue was read before this, because the handler is still needed afterwards. Closing first
  // makes room for a dialog that the handler may open.
  close()
  queue[0]?.buttons?.find((button) => button.text === text)?.onPress?.()
  await phone.wait(100)
}

/** The taps on the button, and how it went, once that is known. */
async function signOut() {
  const { signOut: leave } = await import('./signOut')
  // Null means undecided. An object is returned because the sign-out may still be waiting for an
  // answer that the test has yet to give; awaiting it here would block.
  const outcome: { isOut: boolean | null } = { isOut: null }
  void leave().then((isOut) => {
    outcome.isOut = isOut
  })
  // Past the 500 ms after which the waiting dialog appears, and well within the 6000 ms of
  // patience.
  await phone.wait(1000)
  return outcome
}

/** Five points and a waypoint, which the server had no time for. */
async function driveInVain(): Promise<string> {
  server.moods.refuse(503, { path: '/tracks' })
  const roadbook = server.state.events.roadbooks.get(EVENT, STAGE) as Roadbook
  const run = { userId: 'user-linyuan', eventId: EVENT, stageId: STAGE, roadbookVersionId: roadbook.versionId }
  phone.state.setTrackContext(run)
  await phone.state.start()
  await phone.wait(5000, () => phone.fix())
  const { trackId } = phone.state
  stage.run.beginStage({ ...run, roadbookChecksum: null, trackId })
  stage.run.enqueuePass(passOf(1, itemIdOf(roadbook, 1)))
  // Kept as a promise so that phone.settle() gets its turn while the journey is still ending.
  const ended = phone.state.endJourney({ accessToken: stage.accessToken })
  await phone.settle()
  await ended
  return trackId
}

test('a server that recovers while somebody signs out gets the drive whole, and nobody is asked', async () => {
  const trackId = await driveInVain()
  const outcome = await signOut()
  expect(asked()).toEqual(['正在退出登录 先把没传完的数据传上去，只要几秒。'])
  server.moods.calm()
  // A failed round is repeated after 1000 ms. Three seconds leave room for that, and with the
  // first second they make 4000 ms, still below the limit of 6000.
  await phone.wait(3000)
  expect(outcome.isOut).toBe(true)
  expect(asked()).toEqual([])
  expect(server.state.tracks.get(trackId)).toMatchObject({ finished: true, points: { length: 5 } })
  expect(server.state.nodePasses.of(trackId)).toHaveLength(1)
})

test('what stays behind is told before the phone goes to the next one', async () => {
  await driveInVain()
  const stays = await signOut()
  // Together with the second inside signOut this makes 9000 ms, so the patience of 6000 runs out
  // by itself and the question follows.
  await phone.wait(8000)
  // Six is five points plus one waypoint. The finish that the track owes isn't added, since
  // countUnsent counts it only for a track without unsent points.
  expect(asked()).toEqual([
    expect.stringMatching(/^现在退出登录？ 还有 6 条没传完，.*别人先登录，就只能由赛会工作人员导出。$/),
  ])
  await answer('取消')
  expect(stays.isOut).toBe(false)

  const leaves = await signOut()
  // Ends the waiting early, so the question comes without the full six seconds.
  await answer('不等了')
  await answer('仍要退出')
  expect(leaves.isOut).toBe(true)
})

test.each(['stopped', 'running'])(
  'a recording that is %s is over on the server, too, before somebody else drives',
  async (now) => {
    phone.state.setTrackContext({ userId: 'user-linyuan', eventId: 'event-dunes' })
    await phone.state.startJourney({ accessToken: stage.accessToken, title: null })
    await phone.wait(5000, () => phone.fix())
    const { trackId } = phone.state
    // A stopped recording has all its points sent but is still open on the server; endLastTrack
    // closes it by starting a new track, and then sends the finish. Nobody is asked in this case,
    // as nothing would be lost.
    if (now === 'stopped') await phone.state.stop()
    const outcome = await signOut()
    if (now === 'running') {
      expect(asked()).toEqual([expect.stringMatching(/轨迹会停下来。.*别人先登录/)])
      await answer('仍要退出')
    }
    await phone.wait(1000)
    expect(outcome.isOut).toBe(true)
    expect(asked()).toEqual([])
    expect(server.state.tracks.get(trackId)).toMatchObject({ finished: true, points: { length: 5 } })
  },
)

test('who stays after all goes on with the recording that they had stopped', async () => {
  const { photoState } = await import('@/capture/photos/photoState')
  // The failed photo is there to bring up the question. The points have all arrived, so without it
  // the sign-out would go through unasked.
  photoState.setState({ userId: 'user-linyuan', records: [{ id: 'p1', status: 'failed' }] as never })
  phone.state.setTrackContext({ userId: 'user-linyuan', eventId: 'event-dunes' })
  await phone.state.startJourney({ accessToken: stage.accessToken, title: null })
  await phone.wait(5000, () => phone.fix())
  const { trackId } = phone.state
  await phone.state.stop()
  const stays = await signOut()
  await answer('取消')
  expect(stays.isOut).toBe(false)
  // Cancelling must not close the track: the same id stays, unfinished, and can be gone on with.
  expect(phone.state.trackId).toBe(trackId)
  expect(server.state.tracks.get(trackId)).toMatchObject({ finished: false, points: { length: 5 } })

  const { useAuthStore } = await import('@/session/authStore')
  const { connectionStatus } = useAuthStore.getState()
  // Makes canSend false. Nothing is unsent, but the stopped track can't be closed either, so
  // countLeft reports 1 instead of 0.
  useAuthStore.setState({ connectionStatus: 'reauth_required' })
  await signOut()
  expect(asked()).toEqual([expect.stringMatching(/还有 1 条没传完/)])
  await answer('取消')
  useAuthStore.setState({ connectionStatus })

  // Now the refusal hits the finish, which is owed only after the answer. The waiting dialog
  // therefore comes after the question here, not before it.
  server.moods.refuse(503, { path: '/tracks' })
  const leaves = await signOut()
  await answer('仍要退出')
  await phone.wait(1000)
  expect(asked()).toEqual([expect.stringMatching(/^正在退出登录/)])
  server.moods.calm()
  await phone.wait(3000)
  expect([leaves.isOut, asked()]).toEqual([true, []])
  expect(server.state.tracks.get(trackId)).toMatchObject({ finished: true })
})

test("who signs out between the check and the start still goes on with the other phone's run", async () => {
  const OTHER = 'track-20260501T010000Z-abc123'
  await stage.download(EVENT, STAGE)
  phone.state.setContinuesTrack(OTHER)
  await stage.check()
  await stage.drive(5)
  const { trackId } = phone.state
  const outcome = await signOut()
  await answer('仍要退出')
  await phone.wait(1000)
  expect(outcome.isOut).toBe(true)
  // Unfinished on purpose: a recording that waits for its start isn't in the phase 'free', so
  // isToBeClosed leaves it alone.
  expect(server.state.tracks.get(trackId)).toMatchObject({ finished: false, points: { length: 5 } })

  await stage.enter('user-linyuan')
  // The same track id after signing in again shows that the recording was kept, and the link to
  // the other phone's run has to survive with it.
  expect(await stage.start()).toBe(trackId)
  const { continuedTrackId } = await import('@/capture/track/trackContext')
  expect(continuedTrackId()).toBe(OTHER)
})
