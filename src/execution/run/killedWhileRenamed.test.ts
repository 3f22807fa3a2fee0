/*
 * Takes a simulated phone and server through a stage whose recording moves to another track, ends
 * the app at awkward moments and checks that the run and its points come back. The first cases
 * kill the app a set number of event-loop turns after the change, the next ones add a power loss
 * later, and the last ones rename only the track. The server, phone and stage are set up once for
 * the module, and each case signs in, downloads and checks before it starts.
 */
import { expect, test } from 'vitest'
import { devServer } from '../../../test/devServer'
import { freshPhone } from '../../../test/phone'
import { StagePhone } from '../../../test/stagePhone'

const server = devServer()
const phone = freshPhone()
const stage = new StagePhone(phone)

/** The app is killed between any two of the steps by which the files are written. */
test.each([6, 9, 12, 15, 18, 21, 24])(
  'a run gets another track on the way, and the app is killed %i turns later',
  async (turns) => {
    await stage.enter('user-linyuan')
    await stage.download('event-yadan', 'stage-yadan-1')
    await stage.check()
    // With the server out of reach the points stay on the phone, so the kill meets data that
    // exists nowhere else.
    server.moods.unreachable()
    await stage.start()
    // The device time of each fix serves as its identity when sent and driven points are compared.
    const driven: number[] = []
    const fix = () => void driven.push(phone.fix().device_time)
    await phone.wait(60_000, fix)
    stage.pass(1)
    await phone.settle()
    const { partFromTrack } = await import('@/execution/run/runActions')
    partFromTrack()
    // Nothing waits for the change to be complete. Each turn lets pending file work go a little
    // further, so the different counts stop it at different places.
    for (let turn = 0; turn < turns; turn += 1) await new Promise(setImmediate)
    await phone.restart()
    await stage.enter('user-linyuan')
    await stage.resume()
    // Any dialog would lengthen this list, so the comparison with two entries also proves that
    // none appeared.
    const seen = [stage.run.execution.status, phone.state.sourceStatus.started, ...stage.dialogs]
    await phone.wait(10_000, fix)
    server.moods.calm()
    await phone.wait(20_000, fix)
    await stage.finish()
    for (let pass = 0; pass < 3; pass += 1) {
      await stage.sync()
      await phone.wait(60_000)
    }
    const tracks = server.state.tracks.list()
    // The points are gathered over all tracks, because the run is split between the old track and
    // the new one.
    const sent = new Set(tracks.flatMap(({ points }) => points.map(({ device_time }) => device_time)))
    const lost = driven.filter((at) => !sent.has(at)).length
    expect(seen).toEqual(['running', true])
    // Up to three fixes may be lost around the kill.
    expect(lost).toBeLessThan(4)
    expect(tracks.filter(({ stageId, finished }) => stageId && finished)).toHaveLength(1)
  },
)

test.each([4, 10])(
  'a run that was killed %i turns after it got another track is there when the battery dies later',
  async (turns) => {
    await stage.enter('user-linyuan')
    await stage.download('event-yadan', 'stage-yadan-1')
    await stage.check()
    server.moods.unreachable()
    await stage.start()
    await phone.wait(60_000, () => void phone.fix())
    const { partFromTrack } = await import('@/execution/run/runActions')
    partFromTrack()
    for (let turn = 0; turn < turns; turn += 1) await new Promise(setImmediate)
    await phone.restart()
    await stage.enter('user-linyuan')
    await stage.resume()
    await phone.wait(100_000, () => void phone.fix())
    await phone.losePower()
    await phone.launch()
    await stage.enter('user-linyuan')
    // The two waits make 60 and 100 seconds, together 160. With 35 allowed to be missing, at least
    // 125 points must be queued after the launch.
    expect(phone.state.pointsQueued).toBeGreaterThanOrEqual(160 - 35)
  },
)

test.each([
  ['is right', 'track-20260501T020130Z-def456'],
  ['was set back by an hour', 'track-20260501T010130Z-def456'],
])(
  "a run that goes on with another phone's is recorded after a restart where only its track was saved, and the clock %s",
  async (_, next) => {
    await stage.enter('user-linyuan')
    await stage.download('event-yadan', 'stage-yadan-1')
    await stage.check()
    await stage.start()
    await phone.wait(60_000, () => void phone.fix())
    stage.pass(1)
    await phone.settle()
    const { renameTrack } = await import('@/capture/track/runTrack')
    // Called directly, without going through the run's own action, to reach the state in which
    // only the track was saved under its new name.
    renameTrack(next, 'track-20260501T010000Z-abc123')
    await phone.settle()
    await phone.restart()
    await stage.enter('user-linyuan')
    await stage.resume()
    expect([stage.run.execution.status, phone.state.sourceStatus.started, ...stage.dialogs]).toEqual(['running', true])
    await phone.wait(30_000, () => void phone.fix())
    // Read before the finish, so that the checks below ask for the track that was recording the
    // run.
    const { trackId } = phone.state
    await stage.finish()
    await stage.sync()
    expect(server.state.tracks.get(trackId)).toMatchObject({
      finished: true,
      continuesTrackId: 'track-20260501T010000Z-abc123',
    })
    // The waypoint was passed before the rename, so its record must have moved to the new track.
    expect(server.state.nodePasses.of(trackId)).toHaveLength(1)
  },
)
