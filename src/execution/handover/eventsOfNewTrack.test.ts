/*
 * Drives two simulated phones against a development server and checks that the restart of a phone
 * killed on the way is told on the server's track. The second phone starts, is killed and resumes
 * without network, so the event arises before the server can know its run. Only then does the
 * network return, and the events are flushed before and after the finish. In one of the cases the
 * first phone has driven before, and the second goes on with that run.
 */
import { beforeEach, expect, test } from 'vitest'
import { devServer } from '../../../test/devServer'
import { type OneOfTwo, twoPhones } from '../../../test/twoPhones'

const [a, b] = twoPhones()
const LIN = 'user-linyuan'
const [EVENT, FIRST] = ['event-yadan', 'stage-yadan-1']
const { state } = devServer()

async function enter({ stage }: OneOfTwo) {
  await stage.enter(LIN)
  stage.app.watchTrackEnds()
}

beforeEach(async () => {
  for (const phone of [a, b]) {
    await phone.hold(async () => {
      await enter(phone)
      await phone.stage.download(EVENT, FIRST)
      await phone.stage.choose(FIRST)
    })
  }
})

const start = async (phone: OneOfTwo) => {
  await phone.hold(() => phone.stage.pressCheck())
  await phone.hold(() => phone.stage.start())
}

test.each(['alone', 'after another phone'])(
  'what explains a gap in a run that is driven %s reaches the organiser',
  async (how) => {
    if (how !== 'alone') {
      await start(a)
      await a.hold(() => a.stage.drive(60))
    }
    // The first phone dies without finishing, so any run it began stays open on the server.
    await a.kill()
    // The network goes before the start, so the second phone cannot hear of the other run yet.
    b.network = 'gone'
    await start(b)
    await b.hold(() => b.stage.drive(60))
    // The app is killed on the way, and started again two minutes later.
    await b.kill()
    await b.wait(120_000)
    await b.hold(async () => {
      await b.launch()
      await enter(b)
      await b.stage.resume()
    })
    const { flushDeviceEvents } = await import('@/capture/deviceEvents')
    await b.hold(() => b.stage.drive(60))
    b.network = 'there'
    await b.hold(() => b.stage.drive(20))
    // The stretch driven with network gives the phone time to find the other run before the driver
    // answers.
    if (how !== 'alone') {
      // 接着跑
      expect(await b.hold(() => b.stage.untilDone(b.stage.app.goOnWithOtherRun()))).toBe(true)
    }
    await b.hold(() => b.stage.drive(60))
    const { deviceId, trackId } = b.state
    await b.hold(() => b.stage.untilDone(flushDeviceEvents({ accessToken: b.stage.accessToken, deviceId })))
    await b.hold(() => b.stage.finish())
    await b.hold(() => b.stage.untilDone(flushDeviceEvents({ accessToken: b.stage.accessToken, deviceId })))
    expect(state.tracks.get(trackId)?.deviceEvents.map((event) => event.event_type)).toContain('cold_start_resume')
  },
)
