import { expect } from 'vitest'
import { moveEnd } from '../../../dev-server/explore/catalogue'
import { devServer } from '../../../test/devServer'
import { ExplorePhone, journeysOf } from '../../../test/explorePhone'
import { CLOCK_ERRORS_MS, freshPhone } from '../../../test/phone'
import { onRandomDays } from '../../../test/randomDays'
import { randomNumbers } from '../../../test/stageDrive'
import type { ExploreTrip } from '../trip/exploreTrip'

// Days with several trips on a phone that is killed and runs out of battery, also in the moment of a start or a finish.
// The operator ends the activity early, extends it, and decides on check-ins; another phone leaves a trip open. Whatever was
// half a minute old is on the server afterwards, once, and in its own trip, and the phone knows what the server thinks of it.

const STEPS = 60
const LIN = 'user-linyuan'
const ROUTE = 'route-yadan-sunset'
/** What the system takes to bring it to the disk, and how often the app saves what is driven. */
const SETTLED_MS = 31_000
const SAVED_MS = 6000
const MONTH_MS = 30 * 86_400_000

const server = devServer()
const phone = freshPhone()
const explore = new ExplorePhone(phone)

interface Trip {
  id: string
  startedAt: number
  endedAt: number | null
  /** The server may have an end that the battery has taken from the phone. */
  ends: number[]
  /** The times of its points, and of its check-ins. */
  points: Set<number>
  checkins: Set<number>
}

class Day {
  readonly faults: string[] = []
  readonly log: string[] = []
  readonly trips: Trip[] = []
  private endsAt = Number.POSITIVE_INFINITY

  constructor(
    private readonly trip: ExploreTrip,
    private readonly random: () => number,
  ) {}

  private pick = <T>(choices: readonly T[]): T => choices[Math.floor(this.random() * choices.length)] as T

  private get current(): Trip | undefined {
    const { journey } = explore.state
    return journey?.status === 'finished' ? undefined : this.trips.find(({ id }) => id === journey?.clientJourneyId)
  }

  async step(): Promise<void> {
    const { moods } = server
    const events: [string, number, () => unknown][] = [
      ['no network', 2, () => moods.unreachable()],
      ['503', 1, () => moods.refuse(503, { times: 3 })],
      ['an answer is lost', 2, () => moods.loseAnswer({ times: 1 })],
      ['all is well', 4, () => moods.calm()],
      ['killed', 3, () => this.comeBack(phone.kill(), SAVED_MS)],
      ['the battery dies', 3, () => this.comeBack(phone.losePower(this.clockError()), SETTLED_MS + SAVED_MS)],
      ['the clock is set', 3, () => phone.setClockTo(this.clockError())],
      ['the activity ends', 1, () => this.moveEnd(0)],
      ['the activity is extended', 2, () => this.moveEnd(MONTH_MS)],
      ['the operator decides', 2, () => this.decide()],
      ['another phone has a trip open', 1, () => this.beginElsewhere()],
      ['its trip ends', 2, () => this.endElsewhere()],
      ...(this.current
        ? ([
            ['a check-in', 8, () => this.checkin()],
            ['a pause', 2, () => explore.state.pause()],
            ['it goes on', 4, () => explore.state.resume()],
            ['the finish', 5, () => this.finish()],
          ] as [string, number, () => unknown][])
        : ([['a start', 12, () => this.start()]] as [string, number, () => unknown][])),
    ]
    const [name, , happen] = this.pick(events.flatMap((event) => Array.from({ length: event[1] }, () => event)))
    this.log.push(`${new Date(phone.rightNow).toISOString()} ${name}`)
    await happen()
    for (let left = this.pick([1, 5, 20, 35, 60]); left > 0; left -= 10) await this.drive(Math.min(10, left))
  }

  private clockError = () => this.pick([0, 0, ...CLOCK_ERRORS_MS])

  private async drive(seconds: number): Promise<void> {
    // With the first fix.
    phone.hearSatellites()
    await explore.drive(seconds)
    for (const { deviceTime } of explore.state.journey?.points ?? []) this.current?.points.add(deviceTime)
    await explore.flush()
  }

  private moveEnd(afterMs: number): void {
    this.endsAt = phone.rightNow + afterMs
    moveEnd(this.trip.activityId, this.endsAt)
  }

  private decide(): void {
    const journey = journeysOf(LIN).at(-1)
    const place = this.pick([...(journey?.checkins.values() ?? [])])
    journey?.decisions.set(place?.point_key ?? '', { status: this.pick(['valid', 'invalid']), verdict_note: null })
  }

  /** Where this phone has one open at the server, the other one may not begin. */
  private beginElsewhere(): void {
    if (journeysOf(LIN).some(({ finish }) => !finish)) return
    const asked = {
      clientId: `elsewhere-${phone.rightNow}`,
      routeId: 'route-dunhuang-town',
      uploadScope: 'full',
    } as const
    server.state.journeys.start(LIN, { ...asked, startedAt: new Date(phone.rightNow).toISOString() })
  }

  private endElsewhere(): void {
    const open = journeysOf(LIN).find(({ clientId, finish }) => clientId.startsWith('elsewhere') && !finish)
    if (open) open.finish = { ended_at: new Date(phone.rightNow).toISOString(), early: true, reason: null }
  }

  private start(): void {
    // The page before asks whether the activity is over. An earlier one that isn't sent yet keeps its place.
    if (phone.rightNow >= this.endsAt || !explore.state.start(this.trip)) return
    this.trips.push({
      id: explore.journey.clientJourneyId,
      startedAt: phone.rightNow,
      endedAt: null,
      ends: [],
      points: new Set(),
      checkins: new Set(),
    })
  }

  private checkin(): void {
    explore.state.checkin({
      pointKey: this.pick(this.trip.points.filter(({ kind }) => kind === 'point')).pointKey,
      source: 'manual',
    })
    this.current?.checkins.add(phone.rightNow)
  }

  private finish(): void {
    const { current } = this
    explore.state.finish({ early: false, reason: null })
    if (!current) return
    current.endedAt = phone.rightNow
    current.ends.push(phone.rightNow)
  }

  private async comeBack(end: Promise<void>, lostMs: number): Promise<void> {
    await end
    const safeUntil = phone.rightNow - lostMs
    for (const { points, checkins } of this.trips) {
      for (const times of [points, checkins]) for (const time of times) if (time > safeUntil) times.delete(time)
    }
    await phone.launch()
    await explore.enter(LIN)
    const last = this.trips.at(-1)
    const { journey } = explore.state
    const fault = (text: string) =>
      this.faults.push(`${new Date(phone.rightNow).toISOString()} ${text}: ${journey?.status}`)
    if (last && last.startedAt <= safeUntil && !last.endedAt && journey?.clientJourneyId !== last.id)
      fault('it is gone')
    if (last?.endedAt && last.endedAt <= safeUntil && this.current === last) fault('its end is forgotten')
    if (this.current) this.current.endedAt = null
    // Where the battery has taken an end that the server has, the trip is over without another one.
    const isThere = last?.id === journey?.clientJourneyId
    if (last && !isThere && (last.startedAt > safeUntil || !last.endedAt)) this.forget(last)
  }

  /** Its start went with the battery. The server may have it, and lets nobody begin another one before it has ended. */
  private forget({ id }: Trip): void {
    this.trips.pop()
    const left = journeysOf(LIN).find(({ clientId }) => clientId === id)
    if (left) left.finish = { ended_at: new Date(phone.rightNow).toISOString(), early: true, reason: null }
  }

  private async compareVerdicts(): Promise<void> {
    if (!explore.state.journey) return
    const [theirs, own] = (await verdicts()).map((keys) => keys.join())
    if (theirs !== own) this.faults.push(`the phone counts ${own}, the server ${theirs}`)
  }

  async end(): Promise<void> {
    server.moods.calm()
    this.endElsewhere()
    // The activity ends in the last pause of the day, and nobody extends it.
    explore.state.pause()
    await this.drive(10)
    this.moveEnd(0)
    await this.drive(10)
    void explore.state.resume()
    await this.drive(10)
    if (this.current) this.finish()
    for (let pass = 0; pass < 5; pass += 1) await explore.flush()
    // What was refused while another trip was open is offered again after a wait.
    await explore.waitInFront(600_000)
    await this.compareVerdicts()
    const sent = journeysOf(LIN)
    for (const { id, points, checkins, startedAt, ends } of this.trips) {
      const own = sent.filter((journey) => journey.clientId === id)
      const where = `${id}, begun ${new Date(startedAt).toISOString()}`
      const tookMs = Date.parse(own[0]?.finish?.ended_at ?? '') - Date.parse(own[0]?.startedAt ?? '')
      const isRight = ends.some((end) => Math.abs(startedAt + tookMs - end) < SETTLED_MS)
      if (ends.length > 0 && !isRight) this.faults.push(`${where} lasts ${tookMs} ms`)
      if (own.length !== 1) this.faults.push(`${where} is there ${own.length} times`)
      const times = new Set([...(own[0]?.points.values() ?? [])].map((point) => point.device_time))
      const lost = [...points].filter((time) => !times.has(time))
      if (lost.length > 0) this.faults.push(`${where} lacks ${lost.length} points`)
      if ((own[0]?.checkins.size ?? 0) < checkins.size) this.faults.push(`${where} lacks check-ins`)
    }
  }
}

/** What the result's page asks for, and what the phone makes of it. */
async function verdicts(): Promise<[server: string[], phone: string[]]> {
  const { fetchJourney } = await import('../trip/tripApi')
  const { currentAccessToken } = await import('@/session/signedInUser')
  const { checkedKeys } = await import('./journeyCounts')
  const asked = fetchJourney(explore.journey.serverId ?? '', currentAccessToken())
  await phone.settle()
  const record = await asked
  explore.state.hear(record)
  const counting = record.checkins.filter(({ status }) => status === 'valid').map(({ pointKey }) => pointKey)
  return [[...new Set(counting)].sort(), [...checkedKeys(explore.journey)].sort()]
}

onRandomDays([1, 2, 4066], async (seed) => {
  server.state.accounts.lifetimes.access = 1e10
  await explore.enter(LIN)
  const { fetchTrip } = await import('../trip/tripApi')
  const { currentAccessToken } = await import('@/session/signedInUser')
  const asked = fetchTrip(ROUTE, currentAccessToken())
  await phone.settle()
  const day = new Day(await asked, randomNumbers(seed * 7919))
  for (let step = 0; step < STEPS; step += 1) await day.step()
  await day.end()
  expect(day.faults, `seed ${seed}\n${day.log.join('\n')}`).toEqual([])
  // On other days the network may stay away after the first trip.
  if (!process.env.SEEDS) expect(day.trips.length).toBeGreaterThan(1)
})
