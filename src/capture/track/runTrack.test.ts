/*
 * Plays drives on a simulated phone against a test server and checks which track the points of a
 * stage run end up in. `startRun` binds the live track to stage s1; the tests then disturb it with
 * other selections, restarts, a lost receiver or an unreachable server. The outcome is read from
 * `phone.state` and from the tracks that the server has. The tests share one server and one phone,
 * so a test that makes the server unreachable calms it again.
 */
import { beforeEach, expect, test } from 'vitest'
import { devServer } from '../../../test/devServer'
import { freshPhone } from '../../../test/phone'

const server = devServer()
const phone = freshPhone()
const userId = 'user-linyuan'
let accessToken: string

/**
 * Gives one fix for each second, so the expected point counts below are sums of driven seconds.
 */
const drive = (seconds: number) => phone.wait(seconds * 1000, () => phone.fix())
const select = (eventId: string, stageId: string, roadbookVersionId = 'v1') =>
  phone.state.setTrackContext({ userId, eventId, stageId, roadbookVersionId })
const track = (id: string) => server.state.tracks.get(id)

/** Starts the stage "s1" and gives the run's track id. */
async function startRun(): Promise<string> {
  select('event-dunes', 's1')
  await phone.state.startJourney({ accessToken, title: '沙海' })
  // Read after the start, so that the run gets the track that is live by then.
  const { trackId } = phone.state
  phone.state.setStageRun({ trackId, eventId: 'event-dunes', stageId: 's1', roadbookVersionId: 'v1', isDriven: true })
  return trackId
}

beforeEach(async () => {
  accessToken = await phone.enter(userId)
})

test('a stage run keeps its track, whatever is selected, also over a kill, until it ends', async () => {
  const trackId = await startRun()
  // Another version, another event and the wish for a new track: none of the three may take the
  // track from the run.
  select('event-dunes', 's1', 'v2')
  select('event-rocks', 's7')
  phone.state.startNewTrack()
  await drive(10)
  await phone.restart()
  await phone.enter(userId, { eventId: 'event-lakes', stageId: 's9' })
  expect(phone.state).toMatchObject({ trackId, activeEventId: 'event-dunes', activeStageId: 's1' })
  await phone.state.resumeCollecting()
  await drive(5)
  await phone.state.endJourney({ accessToken, trackId })
  expect(track(trackId)).toMatchObject({ stageId: 's1', roadbookVersionId: 'v1', finished: true })
  // 10 fixes before the kill and 5 after it, in one track.
  expect(track(trackId)?.points).toHaveLength(15)
  // With the run over, the selection made on entering counts at last.
  expect(phone.state).toMatchObject({ activeEventId: 'event-lakes', activeStageId: 's9' })
})

test.each([
  ['falls silent', async () => {}],
  [
    'is gone after a restart',
    async (trackId: string) => {
      // Set before the restart, so that `resumeCollecting` already meets a phone without its
      // receiver.
      phone.receiverIsMissing = true
      await phone.restart()
      await phone.enter(userId, { stageId: 's1' })
      phone.state.setStageRun({
        trackId,
        eventId: 'event-dunes',
        stageId: 's1',
        roadbookVersionId: 'v1',
        isDriven: true,
      })
      await phone.state.resumeCollecting()
    },
  ],
])('when the outside receiver %s, the stage goes on with the phone’s own location', async (_, lose) => {
  // Has to come before the start, which picks the source by the mode of that moment.
  phone.store.setState({ sourceMode: 'nmea_direct' })
  const trackId = await startRun()
  await drive(10)
  await lose(trackId)
  await phone.wait(80 * 60_000)
  // A switch to a source that can't start must leave the mode as it was and say why.
  phone.locationIs = 'refused'
  await phone.state.setSourceMode('gps_connector_mock')
  expect(phone.state.sourceMode).toBe('nmea_direct')
  expect(phone.state.inputError).not.toBeNull()
  phone.locationIs = 'on'
  // No drain of what is queued stands in between: the next fix counts.
  server.moods.unreachable()
  await phone.state.setSourceMode('gps_connector_mock')
  phone.fix()
  // 10 points of the drive and the one fix after the switch make 11, with the restart as without
  // it.
  expect(phone.state).toMatchObject({ trackId, pointsReceived: 11, gpsWatchdog: { status: 'ok' }, inputError: null })
  server.moods.calm()
})

test('a run that is given up, or that turns out to be none after a start, lets the selection decide again', async () => {
  const trackId = await startRun()
  await drive(3)
  await phone.restart()
  await phone.enter(userId, { stageId: 's2' })
  expect(phone.state.trackId).toBe(trackId)
  // Up to here the run holds the track against the selected s2. Without a run the old track is
  // parked, and another one begins for s2.
  phone.state.setStageRun(null)
  expect(phone.state.trackId).not.toBe(trackId)
  expect(phone.state).toMatchObject({ activeStageId: 's2', pendingJourneyTrackIds: [trackId] })
})

test('a second try of a finish acts on the track of the run, not on the one after it', async () => {
  server.moods.unreachable()
  const trackId = await startRun()
  await drive(7)
  await phone.state.endJourney({ accessToken, trackId })
  phone.state.setStageRun(null)
  await phone.state.startJourney({ accessToken, title: '回程' })
  await drive(3)
  const next = phone.state.trackId

  const finish = async () => {
    // Returns at once, because this track is no longer the live one. Without the id it would stop
    // the drive that came after.
    await phone.state.stop({ trackId })
    await phone.state.ensureRemoteTrack({ accessToken, title: '沙海', trackId })
    await phone.state.endJourney({ accessToken, trackId })
  }
  await expect(finish()).rejects.toThrow()
  expect(phone.state.countPointsLeft(trackId)).toBe(7)
  server.moods.calm()
  await finish()
  expect(phone.state.countPointsLeft(trackId)).toBe(0)
  expect(track(trackId)).toMatchObject({ finished: true, points: { length: 7 } })
  expect(phone.state).toMatchObject({ trackId: next, runtimeState: 'running', pointsReceived: 3 })
})

test("a track that goes on with another phone's one says so, whoever creates it and however late", async () => {
  server.moods.unreachable()
  phone.state.setContinuesTrack('track-20260501T010000Z-abc123')
  const trackId = await startRun()
  await drive(3)
  await phone.restart()
  await phone.enter(userId)
  await phone.state.endJourney({ accessToken, trackId })
  // Gives the parked journey time to reach the disk before the second kill.
  await phone.settle()
  await phone.restart()
  server.moods.calm()
  await phone.enter(userId)
  await phone.state.drainPendingJourneys({ accessToken })
  expect(track(trackId)).toMatchObject({ continuesTrackId: 'track-20260501T010000Z-abc123', finished: true })
})

test("the choice to go on with another phone's run outlasts a kill right after it", async () => {
  select('event-dunes', 's1')
  // Lets earlier saves finish, so that the choice itself has to bring about the save that keeps
  // it.
  await phone.settle()
  phone.state.setContinuesTrack('track-20260501T010000Z-abc123')
  await phone.settle()
  await phone.restart()
  await phone.enter(userId, { stageId: 's1' })
  const trackId = await startRun()
  expect(track(trackId)).toMatchObject({ continuesTrackId: 'track-20260501T010000Z-abc123' })
})
