/*
 * Puts a phone through refusals, lost network and requests that hang, and checks what it goes on
 * offering, what it gives up and when the next trip may begin. Many tests start a trip and flush
 * once, so that the server knows the journey, before they spoil the server's mood. Time then
 * passes in steps chosen around two limits of Troubles: the half hour after which something is
 * given up, and the ten minutes beyond which two failures no longer count as one trouble. Results
 * are read on both sides, from the server's journeys and from the phone's state.
 */
import { beforeEach, expect, test } from 'vitest'
import { devServer } from '../../../test/devServer'
import { ExplorePhone, journeysOf } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'
import * as disk from '../../../test/platform/files'
import type { ExploreTrip } from '../trip/exploreTrip'

// A server that has trouble with one thing, or for a moment: everything arrives, and nothing holds up the rest.

const server = devServer()
const phone = freshPhone()
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'
const HALF_AN_HOUR = 1_800_000
let trip: ExploreTrip

beforeEach(async () => {
  await explore.enter(LIN)
  trip = await explore.prepare()
})

const checkin = (place: number) =>
  explore.state.checkin({ pointKey: trip.points[place]?.pointKey ?? '', source: 'manual' })
const finish = () => explore.state.finish({ early: false, reason: null })

/**
 * One number for the current journey, then one for each that was set aside. So [0] says two
 * things: nothing has failed, and no earlier journey is left behind the current one.
 */
const failures = async () => {
  const { failedCount } = await import('./journeyCounts')
  return [explore.state.journey, ...explore.state.refused.map(({ journey }) => journey)].map(failedCount)
}

/** A journey of this phone as the server has it. */
const sent = (clientId: string) => {
  // Undefined as long as the server hasn't got the journey at all, which differs from a journey
  // with 0 check-ins.
  const journey = journeysOf(LIN).find((one) => one.clientId === clientId)
  return journey && { checkins: journey.checkins.size, isFinished: journey.finish !== null }
}

test('a day arrives by itself once the trip of another phone has ended, also behind a newer one', async () => {
  const theirs = { clientId: 'their-trip', routeId: trip.routeId, uploadScope: 'full', startedAt: Date.now() } as const
  // Opened on the server directly, so the phone learns of this trip only by being refused.
  const open = server.state.journeys.start(LIN, theirs as never)
  explore.state.start(trip)
  const first = explore.journey.clientJourneyId
  await explore.drive(20)
  checkin(0)
  await phone.settle()
  expect(explore.journey.refusal).toBe('还有一段旅程没有结束。')
  finish()
  await phone.settle()
  const { pendingCounts } = await import('./journeyCounts')
  // Not one point has left the phone, since the server has no journey yet to which they could
  // belong.
  expect(pendingCounts(explore.journey)).toMatchObject({ points: explore.journey.points.length, records: 3 })
  expect(explore.state.start(trip)).toBe(true)
  const second = explore.journey.clientJourneyId
  await phone.settle()
  // After the restart both journeys have to come from what was saved, the refused one as well as
  // the newer.
  await explore.restart(LIN)
  // The other trip ends on the server alone. Nobody tells the phone, which has to offer its
  // journeys again by itself within the five minutes that follow.
  open.finish = { ended_at: new Date().toISOString(), early: false } as never
  await explore.waitInFront(300_000)
  expect([sent(first), sent(second)]).toEqual([
    { checkins: 1, isFinished: true },
    { checkins: 0, isFinished: false },
  ])
  expect(await failures()).toEqual([0])
})

test.each([400, 404, 410, 500])('a minute in which everything gets %i costs nothing', async (status) => {
  explore.state.start(trip)
  await explore.drive(20)
  await explore.flush()
  // Without a path the refusal also meets the request for the user's journeys, by which Troubles
  // finds out whether the server is well. As that fails too, even a 404 or 410 isn't taken as
  // final.
  const calm = server.moods.refuse(status)
  checkin(0)
  await explore.drive(20)
  finish()
  await explore.waitInFront(60_000)
  calm()
  await explore.waitInFront(300_000)
  expect(sent(explore.journey.clientJourneyId)).toEqual({ checkins: 1, isFinished: true })
  expect(await failures()).toEqual([0])
})

test('a check-in that always fails holds up no other, and after half an hour neither the finish', async () => {
  explore.state.start(trip)
  await explore.drive(20)
  await explore.flush()
  const { clientJourneyId } = explore.journey
  const calm = server.moods.refuse(500, { path: '/checkins', times: 1 })
  checkin(0)
  await phone.settle()
  calm()
  const [first] = explore.journey.checkins
  // A single request is refused while two check-ins wait, so one has to get through although the
  // other fails just before it.
  server.moods.refuse(500, { path: '/checkins', times: 1 })
  checkin(1)
  await phone.settle()
  expect(first).toMatchObject({ synced: false })
  expect(sent(clientJourneyId)?.checkins).toBe(1)

  // From here on no check-in is taken, but tasks and the finish would be.
  server.moods.refuse(500, { path: '/checkins' })
  checkin(2)
  const withTask = trip.points.find(({ name }) => name === '金狮迎宾')
  explore.state.submitTask({ pointKey: withTask?.pointKey ?? '' })
  finish()
  await explore.waitInFront(HALF_AN_HOUR / 2)
  expect(journeysOf(LIN)[0]?.tasks.size).toBe(1)
  // After a quarter of an hour the finish still waits for the failing check-in, and the trip that
  // isn't over for the server keeps the next from beginning.
  expect([sent(clientJourneyId)?.isFinished, explore.state.start(trip)]).toEqual([false, false])
  await explore.restart(LIN)
  // With the quarter of an hour before, that makes 45 minutes, past the limit of 30. The restart
  // in between shows that the time a trouble has lasted is kept with the journey and doesn't begin
  // again at zero.
  await explore.waitInFront(HALF_AN_HOUR)
  expect(sent(clientJourneyId)?.isFinished).toBe(true)
  expect((await failures())[0]).toBeGreaterThan(0)
  expect(explore.state.start(trip)).toBe(true)
})

test('time without network gives up no check-in', async () => {
  explore.state.start(trip)
  await explore.drive(20)
  await explore.flush()
  const inTrouble = async () => {
    const calm = server.moods.refuse(500, { path: '/checkins' })
    checkin(0)
    await explore.flush()
    calm()
  }
  await inTrouble()
  server.moods.unreachable()
  // The failures before and after lie thirty minutes apart, more than the ten that Troubles allows
  // between two tries. The gap therefore adds nothing to lastedMs; if it were counted, the second
  // failure would reach the half hour and the first check-in would be given up.
  await explore.waitInFront(HALF_AN_HOUR)
  server.moods.calm()
  await inTrouble()
  expect(explore.journey.checkins.map(({ synced }) => synced)).toEqual([false, false])
  await explore.flush()
  expect(await failures()).toEqual([0])
  // Both check-ins were made at the same place, and both count.
  expect(sent(explore.journey.clientJourneyId)?.checkins).toBe(2)
})

test('a network on which requests only time out is tried less and less', async () => {
  explore.state.start(trip)
  await explore.drive(20)
  await explore.flush()
  let asked = 0
  // This request never gets an answer. It ends only when the caller aborts it, so without a time
  // limit on the caller's side it would hang for good.
  globalThis.fetch = ((_: string, { signal }: RequestInit) => {
    asked += 1
    return new Promise((_, fail) => signal?.addEventListener('abort', () => fail(new TypeError('No answer'))))
  }) as typeof fetch
  // Half an hour in steps of ten seconds gives 180 timed flushes, of which fewer than 15 may lead
  // to a request.
  for (let left = HALF_AN_HOUR; left > 0; left -= 10_000) {
    await explore.drive(10)
    // Not awaited, because the drive has to go on while a request hangs.
    void explore.state.flush({ isTimed: true })
  }
  expect(asked).toBeGreaterThan(5)
  expect(asked).toBeLessThan(15)
})

test('a trip of someone who no longer takes part is set aside, and offered again', async () => {
  server.moods.unreachable()
  explore.state.start(trip)
  const { clientJourneyId } = explore.journey
  await explore.drive(20)
  finish()
  await phone.settle()
  // A trip that is finished but not yet taken by the server, nor set aside, blocks the next one.
  expect(explore.state.start(trip)).toBe(false)
  server.moods.calm()
  // The pattern ends at the list of journeys and the method is POST, so only the creation of a
  // journey is forbidden. As the trip is already over, Troubles counts this refusal as final at
  // once, without the half hour.
  const calm = server.moods.refuse(403, { path: /\/me\/journeys$/, method: 'POST', detail: '报名通过后才能出发。' })
  await explore.flush()
  // Another try without network changes nothing about that.
  server.moods.unreachable()
  explore.state.retryRejected()
  await explore.flush()
  // The failures are read before the new start, so the one entry belongs to the first trip.
  expect([await failures(), explore.state.start(trip)]).toEqual([[1], true])
  finish()
  calm()
  server.moods.calm()
  await explore.waitInFront(300_000)
  expect(sent(clientJourneyId)?.isFinished).toBe(true)
})

test.each([403, 404, 500])(
  'a trip of which nothing is taken any more keeps no other from beginning, and arrives when it is: %i',
  async (status) => {
    explore.state.start(trip)
    const { clientJourneyId } = explore.journey
    await explore.drive(20)
    await explore.flush()
    // The dot asks for something behind "/journeys/": all that belongs to a single journey is
    // refused, while the list itself is still answered. So the server passes for well, and the
    // failures count against the journey.
    const calm = server.moods.refuse(status, { path: /\/journeys\/./ })
    for (let stop = 0; stop < 3; stop += 1) {
      explore.state.pause()
      await phone.wait(10_000)
      explore.state.resume()
      await explore.drive(10)
    }
    checkin(0)
    finish()
    await explore.waitInFront(HALF_AN_HOUR / 2)
    // After fifteen minutes the trip isn't set aside yet. The wait below brings the total to
    // forty, past the half hour.
    expect(explore.state.start(trip)).toBe(false)
    await explore.waitInFront(HALF_AN_HOUR / 2 + 600_000)
    expect(explore.state.start(trip)).toBe(true)
    calm()
    await explore.waitInFront(600_000)
    expect(sent(clientJourneyId)).toEqual({ checkins: 1, isFinished: true })
    expect([explore.state.refused, await failures()]).toEqual([[], [0]])
    // Three stops of 10,000 ms each. They were made while nothing was taken, so they have to
    // arrive afterwards without loss or doubling.
    expect(journeysOf(LIN)[0]?.pausedMs).toBe(30_000)
  },
)

test('whoever goes on with a trip that was set aside as a whole keeps its pauses', async () => {
  explore.state.start(trip)
  await explore.drive(20)
  await explore.flush()
  // Only POST is refused. Reading still works, so that the prepare below can find the journey that
  // the server holds to be open.
  const calm = server.moods.refuse(500, { path: /\/journeys\/./, method: 'POST' })
  explore.state.pause()
  await phone.wait(60_000)
  explore.state.resume()
  await explore.drive(10)
  finish()
  await explore.waitInFront(HALF_AN_HOUR + 600_000)
  const { activeJourney } = await explore.prepare()
  if (!activeJourney) throw new Error('The server has ended the journey')
  expect(explore.state.adopt(trip, activeJourney)).toBe(true)
  // The server never heard of the pause, so the 60,000 ms can only come from the phone's own copy
  // of the journey.
  expect(explore.journey).toMatchObject({ status: 'running', pausedMs: 60_000 })
  calm()
  await explore.flush()
  // Going on withdraws the finish that was still waiting: the pause arrives, the end doesn't.
  expect(journeysOf(LIN)).toMatchObject([{ pausedMs: 60_000, finish: null }])
  expect(await failures()).toEqual([0])
})

test('while a trip is under way, a server that takes nothing for forty minutes costs no check-in', async () => {
  explore.state.start(trip)
  await explore.drive(20)
  await explore.flush()
  const calm = server.moods.refuse(500, { path: /\/journeys\/./, method: 'POST' })
  checkin(0)
  await explore.drive(20)
  // After forty minutes both the check-in and the journey as a whole have failed for longer than
  // the half hour. For a trip that is over this would mean giving up; while it is under way,
  // Troubles keeps waiting.
  await explore.waitInFront(HALF_AN_HOUR + 600_000)
  expect(await failures()).toEqual([0])
  calm()
  await explore.waitInFront(300_000)
  expect(sent(explore.journey.clientJourneyId)?.checkins).toBe(1)
  expect(explore.journey.points).toEqual([])
})

test.each([false, true])(
  'a refused end is owed no more once the server has ended the trip; behind a newer one: %s',
  async (isBehind) => {
    explore.state.start(trip)
    await explore.drive(20)
    await explore.flush()
    server.moods.refuse(409, { path: '/finish', detail: '旅程已经结束。' })
    finish()
    await phone.settle()
    expect(explore.journey.refusal).not.toBeNull()
    if (isBehind) expect(explore.state.start(trip)).toBe(true)
    const [first] = journeysOf(LIN)
    // The end is written into the server's record by hand, while requests to finish are still
    // refused. The phone can thus get rid of its own finish only by seeing that the journey has
    // ended.
    Object.assign(first ?? {}, { finish: { ended_at: new Date().toISOString(), early: false } })
    await explore.waitInFront(600_000)
    expect([explore.state.refused, await failures()]).toEqual([[], [0]])
  },
)

test('photos that the server never takes keep no other trip from beginning', async () => {
  explore.state.start(trip)
  for (let photo = 0; photo < 4; photo += 1) {
    const localUri = `explore-photos/r/${photo}.jpg`
    await disk.writeText(localUri, 'jpeg')
    explore.state.addMedia({ kind: 'free', pointKey: null, localUri, lat: null, lng: null })
  }
  // Only the uploads fail; the finish of the trip can be taken.
  server.moods.refuse(500, { path: '/media' })
  finish()
  await explore.waitInFront(HALF_AN_HOUR + 600_000)
  expect(explore.state.start(trip)).toBe(true)
})

test('a receiver that is a thousand weeks behind spoils no track', async () => {
  // GPS sends its week number in ten bits, which start again at zero after 1024 weeks. A receiver
  // that misses this reports a time almost twenty years too early.
  const WEEKS_MS = 1024 * 7 * 86_400_000
  explore.state.start(trip)
  for (let second = 0; second < 20; second += 1) {
    await phone.wait(1000)
    // Each step of 0.0001 degrees is about 8.5 m at this latitude, so the fixes are those of
    // somebody who is moving.
    explore.fix({ lat: 40.5, lng: 93.1 + second / 10_000, at: Date.now() - WEEKS_MS })
  }
  await explore.flush()
  const times = [...(journeysOf(LIN)[0]?.points.values() ?? [])].map((point) => point.device_time)
  // Has to be checked as well, since the minimum of no times at all is Infinity and would pass the
  // next expectation.
  expect(times.length).toBeGreaterThan(15)
  expect(Math.min(...times)).toBeGreaterThan(Date.now() - 60_000)
})
