/*
 * Plays random days of two phones that share one account and one server. In each step a `Day`
 * picks a phone and something that may happen to it, then lets the phones that are on drive for a
 * while. Meanwhile it notes what the server must have in the end: trips begun, check-ins and the
 * times of fixes. `end` brings both phones back with network, closes what is open and compares
 * these notes with the server, and then the server with each phone. Whatever touches a phone's app
 * runs inside that phone's `hold`.
 */
import { expect } from 'vitest'
import { moveEnd } from '../../../dev-server/explore/catalogue'
import { devServer } from '../../../test/devServer'
import { ExplorePhone, journeysOf } from '../../../test/explorePhone'
import { onRandomDays } from '../../../test/randomDays'
import { randomNumbers } from '../../../test/stageDrive'
import { type OneOfTwo, twoPhones } from '../../../test/twoPhones'
import type { ExploreTrip } from '../trip/exploreTrip'

// A family with two phones, of which either may have a trip open, be dead or without network, while the operator ends the
// activity, extends it and decides on check-ins. In the evening every trip has ended, once and whole, and each phone tells
// of its own what the server does.

const STEPS = 40
const LIN = 'user-linyuan'
/** How often the app saves what is driven. */
const SAVED_MS = 6000
const DAY_MS = 86_400_000

const PHONES = twoPhones()
devServer()

/** One of the phones with the app's own code: once the other one is switched on, imports are that one's. */
async function switchOn(phone: OneOfTwo) {
  // The imports come after the restart and inside `hold`, and what they give is kept in the
  // result. Later steps must use these functions and not import again, or they could reach the
  // other phone's modules and state.
  return phone.hold(async () => {
    await phone.restart()
    const explore = new ExplorePhone(phone)
    await explore.enter(LIN)
    const api = await import('../trip/tripApi')
    const { openElsewhere } = await import('../openTrips')
    const { checkedKeys, failedCount } = await import('./journeyCounts')
    const { currentAccessToken } = await import('@/session/signedInUser')
    /** What the server answers, or null without network. */
    async function ask<T>(question: (token: string | null) => Promise<T>): Promise<T | null> {
      // The `catch` is attached before `settle`, so that a request that fails meanwhile isn't an
      // unhandled rejection.
      const answer = question(currentAccessToken()).catch(() => null)
      await phone.settle()
      return answer
    }
    return { phone, explore, api, ask, openElsewhere, checkedKeys, failedCount }
  })
}
type Own = Awaited<ReturnType<typeof switchOn>>

class Day {
  /**
   * Faults are collected and not thrown, so that one run shows all of them next to the log of what
   * happened.
   */
  readonly faults: string[] = []
  readonly log: string[] = []
  readonly begun = new Set<string>()
  private readonly on = new Map<OneOfTwo, Own>()
  /**
   * What the server must have in the evening. `kill` takes out again what the phone may not have
   * saved.
   */
  private readonly fixes: { trip: string; phone: OneOfTwo; at: number }[] = []
  private readonly checkins: string[] = []
  /**
   * Set by `begin`, which has to be over before the first step.
   */
  private trip!: ExploreTrip
  private endsAt = Number.POSITIVE_INFINITY

  constructor(private readonly random: () => number) {}

  /**
   * With five choices, 0.5 gives index 2. An empty list gives undefined in spite of the cast, and
   * `decide` counts on that.
   */
  private pick = <T>(choices: readonly T[]): T => choices[Math.floor(this.random() * choices.length)] as T
  /**
   * Null when there is no journey as well as when it is finished.
   */
  private openOf = ({ explore }: Own) => (explore.state.journey?.status === 'finished' ? null : explore.state.journey)

  async begin(): Promise<void> {
    for (const phone of PHONES) this.on.set(phone, await switchOn(phone))
    const own = this.on.get(PHONES[1]) as Own
    this.trip = (await own.phone.hold(() =>
      own.ask((token) => own.api.fetchTrip('route-yadan-sunset', token)),
    )) as ExploreTrip
  }

  /**
   * The number in each event is its weight. Six events can come at any time and weigh 14 together.
   * A phone that is off adds 12 for being switched on, so that it comes back in 12 of 26 cases.
   * One with an open trip has 35 in all, and dies in 2 of them.
   */
  async step(): Promise<void> {
    const phone = this.pick(PHONES)
    const own = this.on.get(phone)
    const events: [string, number, () => unknown][] = [
      ['has network', 6, () => this.setNetwork(phone, 'there')],
      ['has none', 2, () => this.setNetwork(phone, 'gone')],
      ['loses answers', 1, () => this.setNetwork(phone, 'loses answers')],
      ['hears that the activity ends', 1, () => this.moveEnd(0)],
      ['hears that the activity is extended', 2, () => this.moveEnd(30 * DAY_MS)],
      ['hears of a decision', 2, () => this.decide()],
    ]
    if (!own) events.push(['is switched on', 12, async () => this.on.set(phone, await switchOn(phone))])
    else {
      events.push(['dies', 2, () => this.kill(phone)])
      if (this.openOf(own)) {
        events.push(
          ['checks in', 8, () => this.checkin(own)],
          ['pauses', 3, () => own.explore.state.pause()],
          ['goes on', 4, () => void own.explore.state.resume()],
          ['ends the trip', 4, () => own.explore.state.finish({ early: false, reason: null })],
        )
      } else events.push(['sets off', 10, () => this.setOff(own)])
    }
    // Each event is repeated as often as its weight says, so that an even pick among the copies is
    // a weighted one.
    const [name, , happen] = this.pick(events.flatMap((event) => Array.from({ length: event[1] }, () => event)))
    this.log.push(`${new Date().toISOString()} ${phone.folder} ${name}`)
    await phone.hold(async () => happen())
    await this.drive(this.pick([2, 10, 30, 60]))
  }

  private setNetwork(phone: OneOfTwo, network: OneOfTwo['network']): void {
    phone.network = network
  }

  private moveEnd(afterMs: number): void {
    this.endsAt = Date.now() + afterMs
    moveEnd(this.trip.activityId, this.endsAt)
  }

  /**
   * Nothing happens while there is no journey, or when the one picked has no check-in yet.
   */
  private decide(): void {
    const journey = this.pick(journeysOf(LIN))
    const place = this.pick([...(journey?.checkins.values() ?? [])])
    if (place) journey?.decisions.set(place.point_key, { status: this.pick(['valid', 'invalid']), verdict_note: null })
  }

  /**
   * A fix four seconds old is no longer asked for, one of seven seconds still is. Trips begun and
   * check-ins stay in the notes whatever their age, so the app has to have saved them at once.
   */
  private async kill(phone: OneOfTwo): Promise<void> {
    await phone.kill()
    this.on.delete(phone)
    const lost = this.fixes.filter((fix) => fix.phone === phone && fix.at > Date.now() - SAVED_MS)
    for (const fix of lost) this.fixes.splice(this.fixes.indexOf(fix), 1)
  }

  /** As from the start page: who hears of an open trip may look at it, or begin another one all the same. */
  private async setOff(own: Own): Promise<void> {
    // Without network the answer is null and counts as no open trip. The phone then sets off
    // although the other one may be under way, which is how two trips come to overlap.
    const { explore, api, ask, openElsewhere } = own
    const open = openElsewhere((await ask((token) => api.fetchMyJourneys(token))) ?? [], explore.state)
    if (open && this.random() < 0.4) return this.goOnWith(own, open.routeId)
    if (Date.now() < this.endsAt && explore.state.start(this.trip)) this.begun.add(explore.journey.clientJourneyId)
  }

  /**
   * The trip may have ended since the list was fetched; then there is nothing to adopt. An adopted
   * journey isn't added to `begun`, which has the ids from where they were started.
   */
  private async goOnWith({ explore, api, ask }: Own, routeId: string): Promise<void> {
    const trip = await ask((token) => api.fetchTrip(routeId, token))
    if (trip?.activeJourney) explore.state.adopt(trip, trip.activeJourney)
  }

  private checkin({ explore }: Own): void {
    const places = this.trip.points.filter(({ kind, checkin }) => kind === 'point' && checkin !== 'none')
    explore.state.checkin({ pointKey: this.pick(places).pointKey, source: 'manual' })
    this.checkins.push(explore.journey.checkins.at(-1)?.clientId ?? '')
  }

  /**
   * Each round stands for 10 s, in which every phone that is on drives 5 s at most. With 30 there
   * are three rounds and 15 s for each phone; with 2 there is one round of 2 s.
   */
  private async drive(seconds: number): Promise<void> {
    for (let left = seconds; left > 0; left -= 10) {
      for (const [phone, { explore }] of this.on) {
        await phone.hold(async () => {
          const trip = this.openOf(this.on.get(phone) as Own)?.clientJourneyId
          await explore.drive(Math.min(5, left))
          // The journey still lists points from earlier rounds, so a time that is already noted is
          // skipped. Without an open trip there is nothing to note.
          for (const { deviceTime: at } of (trip && explore.state.journey?.points) || []) {
            if (trip && !this.fixes.some((fix) => fix.at === at)) this.fixes.push({ trip, phone, at })
          }
          void explore.state.flush()
          await phone.settle()
        })
      }
    }
  }

  /**
   * The order matters: the network is back before a dead phone is switched on, trips are ended
   * only when both phones run, and the comparison waits until each phone has had two turns of ten
   * minutes to send and to hear.
   */
  async end(): Promise<void> {
    for (const phone of PHONES) {
      phone.network = 'there'
      if (!this.on.has(phone)) this.on.set(phone, await switchOn(phone))
    }
    for (const [phone, own] of this.on) {
      if (this.openOf(own)) phone.hold(() => void own.explore.state.finish({ early: true, reason: null }))
    }
    // Each hears in turn that the other's trips have ended.
    for (const [phone, { explore }] of [...this.on, ...this.on]) await phone.hold(() => explore.waitInFront(600_000))
    this.look()
    for (const [phone, own] of this.on) await phone.hold(() => this.lookAt(own))
  }

  private look(): void {
    const sent = journeysOf(LIN)
    const fault = (text: string) => this.faults.push(text)
    // None means that a start was lost, two that one was taken twice.
    for (const id of this.begun) {
      const found = sent.filter(({ clientId }) => clientId === id)
      if (found.length !== 1) fault(`${id} is there ${found.length} times`)
    }
    for (const { clientId, finish } of sent) if (!finish) fault(`${clientId} has not ended`)
    // Check-ins are found by the id that the phone gave them and points by their device time, in
    // all journeys together.
    const checkins = new Set(sent.flatMap((journey) => [...journey.checkins.keys()]))
    const lost = this.checkins.filter((id) => !checkins.has(id))
    if (lost.length > 0) fault(`${lost.length} check-ins are missing`)
    const times = new Set(sent.flatMap(({ points }) => [...points.values()].map((point) => point.device_time)))
    const gone = this.fixes.filter(({ at }) => !times.has(at))
    if (gone.length > 0) fault(`${gone.length} points of ${gone[0]?.trip} are missing`)
  }

  private async lookAt({ phone, explore, api, ask, checkedKeys, failedCount }: Own): Promise<void> {
    const { journey, refused, hear } = explore.state
    if (!journey) return
    if (failedCount(journey) + refused.length > 0) this.faults.push(`${phone.folder} still has something refused`)
    const record = await ask((token) => api.fetchJourney(journey.serverId ?? '', token))
    if (!record) return void this.faults.push(`${phone.folder} has a trip that the server doesn't know`)
    // The phone has to hear the server's verdicts before it counts. The count then reads
    // `explore.journey` anew, as `journey` was taken before that.
    hear(record)
    // A set, because two valid check-ins at one place count once. Both sides are sorted before
    // they are compared, since a set keeps the order of insertion.
    const theirs = new Set(record.checkins.filter(({ status }) => status === 'valid').map(({ pointKey }) => pointKey))
    const own = checkedKeys(explore.journey)
    if ([...theirs].sort().join() !== [...own].sort().join()) {
      this.faults.push(`${phone.folder} counts ${[...own]}, the server ${[...theirs]}`)
    }
  }
}

onRandomDays([1, 2, 3], async (seed) => {
  devServer().state.accounts.lifetimes.access = 1e10
  const day = new Day(randomNumbers(seed * 7919))
  await day.begin()
  // One step after the other, since all of them draw from the same sequence of random numbers.
  for (let step = 0; step < STEPS; step += 1) await day.step()
  await day.end()
  expect(day.faults, `seed ${seed}\n${day.log.join('\n')}`).toEqual([])
  // Makes sure that the built-in seeds really play several trips. Seeds from outside may give a
  // day with fewer.
  if (!process.env.SEEDS) expect(day.begun.size).toBeGreaterThan(1)
})
