/*
 * Puts the store of the live track through kills, full disks, dead networks and changes of driver,
 * and checks that points are neither lost nor numbered twice. A test lets the simulated phone
 * record for some seconds, a point a second numbered from 1, and then disturbs it. What arrived is
 * read from the simulated server, what is kept for an earlier driver from the vault, and the rest
 * from the state of the store. After a restart the tests sign in again before they look at that
 * state.
 */
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, test, vi } from 'vitest'
import { devServer } from '../../test/devServer'
import { freshPhone } from '../../test/phone'
import { documentFolder } from '../../test/platform/files'

const LIN = 'user-linyuan'
const SU = 'user-suhe'
const QUEUE_FILE = 'ranvik-gps-offline-queue.json'

const server = devServer()
const at = (name: string) => join(documentFolder, name)
const phone = freshPhone()

/** One fix a second. */
const drive = (seconds: number) => phone.wait(seconds * 1000, () => phone.fix())

/** Signs in and drives with a server track. */
async function recording(seconds: number, userId = LIN): Promise<string> {
  const accessToken = await phone.enter(userId)
  await phone.state.startJourney({ accessToken, title: '沙海' })
  await drive(seconds)
  return accessToken
}

/**
 * In the order in which the server holds them, so a gap, a repeat or a swap makes the comparison
 * with `upTo` fail. An unknown track gives an empty list.
 */
const numbersOf = (trackId: string) => server.state.tracks.get(trackId)?.points.map((point) => point.sequence_no) ?? []
const upTo = (count: number) => Array.from({ length: count }, (_, index) => index + 1)
const conflicts = () => server.state.tracks.list().flatMap((track) => track.conflicts)
const inVault = (userId: string) => phone.inVault(userId).flatMap((journey) => journey.points)

/** A pass of the background sync. */
async function sync(accessToken: string): Promise<void> {
  await phone.state.drainPendingJourneys({ accessToken })
  await phone.settle()
}

describe('a kill', () => {
  test('takes nothing of a batch that is on its way', async () => {
    const accessToken = await recording(3)
    server.moods.unreachable()
    await drive(10)
    await phone.wait(2000)
    // Not awaited, so that the kill comes while the send is still open.
    void phone.state.flushQueue()
    await phone.restart()
    server.moods.calm()
    await phone.enter(LIN)
    // Read from the state after the kill: the three points from before the outage and the ten from
    // during it must stand under this one id, 3 + 10 = 13.
    const { trackId } = phone.state
    await phone.state.endJourney({ accessToken })
    expect(numbersOf(trackId)).toEqual(upTo(13))
  })

  test.each(['resumeCollecting', 'start', 'startJourney'] as const)(
    'leaves a gap in the numbers, gone on by %s',
    async (goOn) => {
      await recording(56)
      await phone.restart()
      const accessToken = await phone.enter(LIN)
      await phone.state[goOn]({ accessToken, title: null })
      phone.fix()
      // The numbers 1 to 56 are used, then 1000 are left free: 56 + 1000 + 1 = 1057. Numbers given
      // out shortly before a kill may be missing from the file, and the gap keeps them from being
      // used again.
      expect(phone.state.lastPoint?.sequence_no).toBe(1057)
    },
  )

  test.each([false, true])('right after another one gives no number twice, disk full: %s', async (diskFull) => {
    await recording(10)
    phone.diskFull = diskFull
    // More than the gap that a restart leaves in any case.
    await phone.wait(30_000, () => {
      for (let fix = 0; fix < 50; fix += 1) phone.fix({ lat: 50 + fix / 10 })
    })
    // Brings the points to the server before the kills. With a full disk the server then knows
    // higher numbers than the file can, and going on from the file alone would repeat some of
    // them.
    await phone.state.flushQueue()
    for (const _ of [1, 2, 3]) {
      await phone.restart()
      await phone.enter(LIN)
      await phone.state.resumeCollecting()
      phone.fix()
      await phone.state.flushQueue()
      await phone.wait(100)
    }
    expect(conflicts()).toEqual([])
    // 10 at first, 30 seconds with 50 each, and one after each of the three kills: 10 + 1500 + 3.
    expect(server.state.tracks.list()[0]?.points).toHaveLength(1513)
  })

  test('of the whole phone, which leaves an empty file, takes minutes and not the day', async () => {
    await recording(400)
    server.moods.unreachable()
    await drive(300)
    await phone.kill()
    writeFileSync(at(QUEUE_FILE), '\0'.repeat(5000))
    server.moods.calm()
    await phone.launch()
    await phone.enter(LIN)
    // 400 + 300 points were recorded and more than 635 must be back, so at most 64 may be lost,
    // about a minute of driving.
    expect(phone.state.pointsReceived).toBeGreaterThan(700 - 65)
    await phone.state.resumeCollecting()
    await drive(20)
    expect(conflicts()).toEqual([])
  })

  test('while a track that was just parked is being sent gives no number twice', async () => {
    await recording(10)
    // Each round gives the sending one more turn of the event loop before the next round kills the
    // app, so the kills hit it at a different moment each time.
    for (let moment = 0; moment < 25; moment += 1) {
      await phone.restart()
      const accessToken = await phone.enter(LIN)
      await phone.state.startJourney({ accessToken, title: null })
      phone.fix()
      phone.state.startNewTrack()
      void phone.state.drainPendingJourneys({ accessToken })
      for (let turns = 0; turns < moment; turns += 1) await new Promise(setImmediate)
      // Moves the clock without running the timers that are due.
      vi.setSystemTime(Date.now() + 1000)
    }
    expect(conflicts()).toEqual([])
  })

  test('between the saving of a parked track and the end of its old file leaves one track, not two', async () => {
    server.moods.unreachable()
    await recording(20)
    const oldFile = readFileSync(at(QUEUE_FILE))
    const { trackId } = phone.state
    phone.state.startNewTrack()
    await phone.settle()
    expect(existsSync(at(QUEUE_FILE))).toBe(false)
    // Puts back the state in which the parked copy is saved but the live file isn't deleted yet.
    // The same 20 points are then on the disk twice.
    writeFileSync(at(QUEUE_FILE), oldFile)

    await phone.restart()
    server.moods.calm()
    const accessToken = await phone.enter(LIN)
    expect(phone.state.trackId).not.toBe(trackId)
    expect(phone.state).toMatchObject({ pointsQueued: 0, pendingJourneyCount: 1 })
    await sync(accessToken)
    expect(numbersOf(trackId)).toEqual(upTo(20))
  })

  test('takes no more when the clock was set back before it', async () => {
    await recording(3)
    // One hour back. A pause between two saves that was measured by this clock would not be over
    // for an hour, and the ten points that follow would be gone with the kill.
    vi.setSystemTime(Date.now() - 3_600_000)
    await drive(10)
    await phone.wait(2000)
    await phone.restart()
    await phone.enter(LIN)
    expect(phone.state.pointsReceived).toBe(13)
  })

  test('takes nothing once a full disk has room again, though nothing happens that would be saved', async () => {
    server.moods.unreachable()
    const accessToken = await recording(10)
    phone.diskFull = true
    await drive(10)
    await phone.state.endJourney({ accessToken })
    await phone.wait(5000)
    phone.diskFull = false
    // No fix and no call comes in these three seconds, so the store has to try the saving again by
    // itself.
    await phone.wait(3000)
    await phone.restart()
    await phone.enter(LIN)
    expect(phone.state.pendingJourneyPoints).toBe(20)
  })

  test('loses nothing of a track that was parked while the disk was full', async () => {
    server.moods.unreachable()
    await recording(20)
    const { trackId } = phone.state
    phone.diskFull = true
    phone.state.startNewTrack()
    await drive(10)
    // The disk is still full here, so what was held in memory only goes with the kill. The 20
    // points have to come from what was stored before.
    await phone.restart()
    phone.diskFull = false
    server.moods.calm()
    const accessToken = await phone.enter(LIN)
    await phone.state.endJourney({ accessToken })
    await sync(accessToken)
    expect(numbersOf(trackId)).toEqual(upTo(20))
  })
})

test('the input in use is connected anew when it is chosen again, and its track goes on', async () => {
  await recording(5)
  const { trackId } = phone.state
  phone.locationIs = 'off'
  await phone.state.setSourceMode('gps_connector_mock')
  expect(phone.state.sourceStatus.started).toBe(false)
  phone.locationIs = 'on'
  await phone.state.setSourceMode('gps_connector_mock')
  await drive(5)
  expect(phone.state).toMatchObject({ trackId, pointsReceived: 10 })
})

describe('an input that can not be had', () => {
  test('leaves the drive as it is, with a reason', async () => {
    await recording(5)
    const { trackId } = phone.state
    phone.receiverIsMissing = true
    await phone.state.setSourceMode('nmea_direct')
    await drive(5)
    // The five fixes after the failed choice count on in the old track, 5 + 5 = 10. After the
    // successful one below, the count begins anew and reaches 5.
    expect(phone.state).toMatchObject({ trackId, pointsReceived: 10, sourceMode: 'gps_connector_mock' })
    expect(phone.state.inputError).toBe('没有找到外部设备')
    phone.receiverIsMissing = false
    await phone.state.setSourceMode('nmea_direct')
    await drive(5)
    expect(phone.state).toMatchObject({ pointsReceived: 5, sourceMode: 'nmea_direct', inputError: null })
  })
})

test('a free recording that a kill has cut off says since when; one that was stopped doesn’t', async () => {
  await recording(5)
  // No fixes come in this time, so the last point is older than the kill. `cutOffAt` has to be the
  // time of the point.
  await phone.wait(3000)
  await phone.restart()
  await phone.enter(LIN)
  const { cutOffAt, lastPoint } = phone.state
  expect(cutOffAt).toBe(lastPoint?.device_time)
  await phone.state.resumeCollecting()
  expect(phone.state.cutOffAt).toBeNull()
  await phone.state.stop()
  await phone.wait(3000)
  await phone.restart()
  await phone.enter(LIN)
  expect(phone.state.cutOffAt).toBeNull()
})

describe('another track', () => {
  test('begins with another kind of source; both arrive whole', async () => {
    const accessToken = await recording(10)
    const first = phone.state.trackId
    server.moods.unreachable()
    await drive(5)
    server.moods.calm()
    server.moods.refuse(503, { path: '/points', times: 1 })
    await phone.state.setSourceMode('nmea_direct')
    const second = phone.state.trackId
    expect(phone.state.remoteTrackReady).toBe(true)
    await drive(7)
    await phone.state.endJourney({ accessToken })
    await sync(accessToken)
    expect([numbersOf(first), numbersOf(second)]).toEqual([upTo(15), upTo(7)])
  })

  test('takes nothing over when it begins while a batch is on its way', async () => {
    const accessToken = await recording(4)
    const first = phone.state.trackId
    const sent = phone.state.flushQueue()
    phone.state.startNewTrack()
    await sent
    // The answer for the four old points comes when the new track is already live, and must not
    // count for it.
    expect(phone.state).toMatchObject({ pointsUploaded: 0, pointsQueued: 0 })
    await sync(accessToken)
    const [track, ...others] = server.state.tracks.list()
    expect(others).toEqual([])
    expect(track).toMatchObject({ id: first, received: { 1: 1, 2: 1, 3: 1, 4: 1 } })
  })

  test('is needed for the next stage, also when the app was started again in between', async () => {
    const accessToken = await phone.enter(LIN, { stageId: 'stage-1' })
    await phone.state.startJourney({ accessToken, title: null })
    await drive(5)
    const first = phone.state.trackId
    await phone.restart()
    await phone.enter(LIN, { stageId: 'stage-2' })
    expect(phone.state.trackId).not.toBe(first)
    await sync(accessToken)
    expect(server.state.tracks.get(first)).toMatchObject({ stageId: 'stage-1', finished: true })
  })

  // The same event keeps the 20 points in the live queue; another event parks them, since a track
  // can't go on under a different one.
  test.each([
    ['event-dunes', { pointsQueued: 20, pendingJourneyPoints: 0 }],
    ['event-coast', { pointsQueued: 0, pendingJourneyPoints: 20 }],
  ])('begins or not with the context, which may be there before the stored track: %s', async (eventId, waiting) => {
    server.moods.unreachable()
    await recording(20)
    await phone.restart()
    // `signIn` instead of `enter`, so that the test sets the context itself right after the
    // restart, before any time has passed for the loading.
    phone.signIn(LIN)
    phone.state.setTrackContext({ eventId, userId: LIN })
    await phone.wait(3000)
    expect(phone.state).toMatchObject({ activeEventId: eventId, ...waiting })
  })
})

describe('another driver on the same phone', () => {
  test('finds an empty phone; the first one’s points are in the vault, parked and live ones', async () => {
    server.moods.unreachable()
    const accessToken = await recording(10)
    await phone.state.endJourney({ accessToken })
    await phone.state.start()
    await drive(5)
    server.moods.calm()
    phone.state.toggleUploadEnabled()
    const token = await phone.enter(SU)
    const sourceStatus = { state: 'stopped', started: false }
    const expected = { activeUserId: SU, pointsQueued: 0, pendingJourneyCount: 0, sourceStatus, uploadEnabled: true }
    expect(phone.state).toMatchObject(expected)
    await sync(token)
    expect(inVault(LIN)).toHaveLength(15)
    expect(server.state.tracks.list()).toEqual([])
  })

  test('parked journeys are judged by their own file', async () => {
    server.moods.unreachable()
    const accessToken = await recording(10)
    await phone.state.endJourney({ accessToken })
    await phone.wait(3000)
    await phone.restart()
    // Takes away the live file, so that the owner has to be known from the parked journey itself.
    // `force` keeps a missing file from being an error.
    rmSync(at(QUEUE_FILE), { force: true })
    await recording(5, SU)
    phone.state.startNewTrack()
    await phone.wait(3000)
    expect(inVault(LIN)).toHaveLength(10)
    expect(phone.state.pendingJourneyPoints).toBe(5)
  })

  test('sends nothing of the first one, not even the rest of a backlog that is on its way', async () => {
    server.moods.unreachable()
    await recording(450)
    server.moods.calm()
    const stop = phone.store.subscribe((state) => {
      // Changes the driver inside the very update that reports the first 200 points as sent, with
      // more batches still to go. The other 450 - 200 = 250 points must end in the vault.
      if (state.pointsUploaded === 200) phone.signIn(SU)
    })
    const accessToken = phone.signIn(LIN)
    await phone.state.ensureRemoteTrack({ accessToken, title: null })
    await phone.state.flushQueue()
    stop()
    expect(server.state.requestsTo('/points').filter(({ status }) => status !== 0)).toHaveLength(1)
    await phone.enter(SU)
    expect(inVault(LIN)).toHaveLength(250)
  })

  test('sends no parked journey of the first one either, however early a pass comes', async () => {
    server.moods.unreachable()
    const accessToken = await recording(10)
    await phone.state.endJourney({ accessToken })
    server.moods.calm()
    // Only signed in: the test hasn't entered as the new driver yet, so the pass has to notice the
    // change of account by itself.
    await sync(phone.signIn(SU))
    expect(server.state.tracks.list()).toEqual([])
  })

  test('waits with everything of its own until the vault could be written', async () => {
    server.moods.unreachable()
    await recording(10)
    // The vault can't be written at the first sign-in, and the kill follows while that is so. The
    // first driver's points must stay where they are until the second try.
    phone.diskFull = true
    await phone.enter(SU)
    await phone.restart()
    phone.diskFull = false
    await phone.enter(SU)
    expect(inVault(LIN)).toHaveLength(10)
  })
})
