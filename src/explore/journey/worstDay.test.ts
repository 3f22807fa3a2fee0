import { expect, test } from 'vitest'
import { devServer } from '../../../test/devServer'
import { ExplorePhone, journeysOf } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'

const server = devServer()
const phone = freshPhone()
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'

test('a long day in the worst order is on the server once, and the next trip can start', async () => {
  await explore.enter(LIN)
  const trip = await explore.prepare()
  const checkin = (place: number) =>
    explore.state.checkin({ pointKey: trip.points[place]?.pointKey ?? '', source: 'manual' })
  const drive = async (seconds: number) => {
    for (let left = seconds; left > 0; left -= 10) {
      await explore.drive(10)
      void explore.state.flush({ isTimed: true })
    }
    await phone.settle()
  }

  // The user's other phone has a trip open.
  const theirs = { clientId: 'theirs', routeId: trip.routeId, uploadScope: 'full', startedAt: new Date().toISOString() }
  const other = server.state.journeys.start(LIN, theirs as Parameters<typeof server.state.journeys.start>[1])
  explore.state.start(trip)
  const { clientJourneyId } = explore.journey
  await drive(300)
  checkin(0)
  await drive(60)

  await phone.losePower()
  await phone.launch()
  await explore.enter(LIN)
  expect(explore.journey.clientJourneyId).toBe(clientJourneyId)
  await drive(60)
  phone.setClock(-3_600_000)
  await drive(60)

  // The other trip ends; one record is refused, one meets a service that is being replaced.
  other.finish = { ended_at: new Date().toISOString(), early: false, reason: null } as typeof other.finish
  await drive(300)
  server.moods.refuse(422, { path: '/checkins', times: 1 })
  checkin(1)
  await phone.settle()
  server.moods.refuse(404, { path: '/checkins', times: 1 })
  checkin(2)
  await drive(30)

  // The end is confirmed, and the app killed before it counts.
  const { tripEnds } = await import('@/execution/finish/confirmedEnd')
  const { walkedM } = explore.journey
  const { now } = await import('@/platform/clock')
  void tripEnds.keep({ run: clientJourneyId, note: null, at: now() })
  await phone.settle()
  await explore.restart(LIN)
  await drive(600)

  const [, journey, ...more] = journeysOf(LIN)
  expect(more).toEqual([])
  expect(journey).toMatchObject({ clientId: clientJourneyId, finish: { early: false } })
  expect(journey?.checkins.size).toBe(2)
  // By a clock that nobody sets: 13 and a half minutes.
  const tookMs = Date.parse(journey?.finish?.ended_at ?? '') - Date.parse(journey?.startedAt ?? '')
  expect(Math.round(tookMs / 1000)).toBe(810)
  const times = [...(journey?.points.values() ?? [])].map((point) => point.device_time)
  expect(new Set(times).size).toBe(times.length)
  // All but the half minute that the power cut took.
  expect(times.length).toBeGreaterThan(760)
  expect(explore.journey.walkedM).toBeLessThanOrEqual(walkedM)

  // What was refused waits for somebody who asks for it, and goes then.
  explore.state.retryRejected()
  await explore.flush()
  expect([journey?.checkins.size, explore.state.refused]).toEqual([3, []])
  expect(explore.state.start(trip)).toBe(true)
})
