import { performance } from 'node:perf_hooks'
import type { SourcePoint } from '@/capture/trackPoint'
import { appConfig } from '@/server/appConfig'
import { devServer } from '../test/devServer'
import { Phone } from '../test/phone'
import { type Figure, measure } from './figure'

const LONG_QUEUE = 100_000
const SHORT_QUEUE = 100
/** Eight hours at one fix a second. */
const OFFLINE_FIXES = 28_800
const USER = 'user-linyuan'

/** What a step takes when nothing else on the machine gets in its way: the lower quartile. */
const usual = (times: number[]): number => times.sort((a, b) => a - b)[times.length >> 2] ?? Number.NaN
const percent = (share: number): string => `${(share * 100).toFixed(1)} %`

const phone = new Phone()
let fixes = 0

/** As long as a real one: the numbers of a receiver have many digits. */
function fix(): SourcePoint {
  fixes += 1
  return {
    device_time: Date.UTC(2026, 4, 1) + fixes * 1000,
    lat: 40.1 + Math.sin(fixes) / 10,
    lng: 94.6 + Math.cos(fixes) / 10,
    provider: 'gps',
    source: 'system_location',
    speed: Math.fround(12 + Math.sin(fixes)),
    bearing: Math.fround(180 + 90 * Math.cos(fixes)),
    accuracy: Math.fround(4 + Math.sin(fixes)),
  }
}

function accept(count: number): void {
  for (let left = count; left > 0; left -= 1) phone.fix(fix())
}

/** A new track with this many points in its queue. The one before is forgotten. */
async function queueUp(count: number): Promise<void> {
  const { ingestionRuntime } = await import('@/capture/track/ingestionRuntime')
  phone.state.startNewTrack()
  ingestionRuntime.pendingJourneys = { journeys: [] }
  accept(count)
}

/** What one more point costs with queues of both lengths, measured in turns. */
async function acceptingAPoint(): Promise<Figure> {
  const costs: Record<number, number[]> = { [SHORT_QUEUE]: [], [LONG_QUEUE]: [] }
  const reachable = devServer().moods.unreachable()
  for (let round = 0; round < 12; round += 1) {
    for (const length of [SHORT_QUEUE, LONG_QUEUE]) {
      await queueUp(length)
      // In the desert this leaves everything where it is.
      await phone.state.flushQueue()
      const start = performance.now()
      accept(50)
      if (round >= 3) costs[length]?.push(performance.now() - start)
    }
  }
  reachable()
  const ratio = usual(costs[LONG_QUEUE] ?? []) / usual(costs[SHORT_QUEUE] ?? [])
  return {
    name: `Accepting a point with ${LONG_QUEUE} queued, against ${SHORT_QUEUE}`,
    value: `${ratio.toFixed(2)} times`,
    limit: '1.5 times',
    ok: ratio <= 1.5,
  }
}

/** All that a save does on the script thread, the handing over to the disk included. */
async function savingTheQueue(): Promise<Figure> {
  const { persistNow } = await import('@/capture/track/storage/persistence')
  const { ingestionRuntime } = await import('@/capture/track/ingestionRuntime')
  const reachable = devServer().moods.unreachable()
  await queueUp(LONG_QUEUE)
  await phone.state.flushQueue()
  await persistNow()
  // One after the other: the garbage of one must not be counted with the other.
  const saves: number[] = []
  for (let round = 0; round < 30; round += 1) {
    accept(2)
    const before = performance.eventLoopUtilization()
    await persistNow()
    saves.push(performance.eventLoopUtilization(before).active)
  }
  reachable()
  const stringified = saves.map(() => {
    const start = performance.now()
    JSON.stringify(ingestionRuntime.track.queue)
    return performance.now() - start
  })
  const share = usual(saves) / usual(stringified)
  return {
    name: `Saving ${LONG_QUEUE} queued points of which 2 are new, against turning them into JSON`,
    value: percent(share),
    limit: '10 %',
    ok: share <= 0.1,
  }
}

/** The longest wait between two batches, against the timer that they must not wait for. */
async function drainingTheBacklog(accessToken: string): Promise<Figure[]> {
  await queueUp(OFFLINE_FIXES)
  await phone.state.ensureRemoteTrack({ accessToken, title: null })
  const { trackId } = phone.state

  const sent: number[] = []
  const stop = phone.store.subscribe((state, before) => {
    if (state.pointsUploaded !== before.pointsUploaded) sent.push(performance.now())
  })
  await phone.state.flushQueue()
  stop()
  const longest = Math.max(...sent.slice(1).map((time, index) => time - (sent[index] ?? 0)))
  const share = longest / appConfig.flushIntervalMs
  const arrived = devServer().state.tracks.get(trackId)?.points.length ?? 0
  return [
    {
      name: 'Longest pause between two batches of an eight-hour backlog, against the upload timer',
      value: percent(share),
      limit: '10 %',
      ok: share <= 0.1,
    },
    {
      name: 'Points of it that arrived in one go',
      value: String(arrived),
      limit: String(OFFLINE_FIXES),
      ok: arrived === OFFLINE_FIXES,
    },
  ]
}

measure('capture', async () => {
  await phone.switchOn()
  const accessToken = phone.signIn(USER)
  await phone.state.hydrateOfflineQueue(USER)
  phone.state.setTrackContext({ eventId: 'event-bench', userId: USER })
  await phone.state.start()
  const figures = [await savingTheQueue(), await acceptingAPoint(), ...(await drainingTheBacklog(accessToken))]
  await phone.switchOff()
  return figures
})
