/*
 * Fills the phone with unsent stages and a trip while the server can't be reached, then runs
 * `sendWhatWaits` against a server that refuses. Timed passes must grow rare in requests, and
 * untimed ones must deliver everything once the server answers again.
 */
import { expect, test, vi } from 'vitest'
import { devServer } from '../../../test/devServer'
import { ExplorePhone } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'
import { StagePhone } from '../../../test/stagePhone'

vi.mock('@/platform/pictures/jpeg', () => ({}))

const { moods, state } = devServer()
const phone = freshPhone()
const stage = new StagePhone(phone)
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'

/** Three stages and a trip that nobody has heard of yet. */
async function driveOffline(): Promise<void> {
  await stage.enter(LIN)
  await stage.download('event-yadan', 'stage-yadan-1')
  await explore.enter(LIN)
  const { fetchTrip } = await import('@/explore/trip/tripApi')
  const trip = await stage.untilDone(fetchTrip('route-yadan-sunset', stage.accessToken))
  moods.unreachable()
  // Three finished runs of the same stage leave several journeys waiting, not just one.
  for (let run = 0; run < 3; run += 1) {
    await stage.check()
    await stage.start()
    await stage.drive(5)
    stage.pass(1)
    await stage.finish()
  }
  explore.state.start(trip)
  await explore.drive(20)
  explore.state.finish({ early: false, reason: null })
}

/**
 * Both kinds of data count: no stage journey is pending, and the trip's finish has been
 * acknowledged.
 */
const isSent = () => phone.state.pendingJourneyCount === 0 && explore.journey.finish?.synced === true

test.each([503, 403, 500])('an hour of %i hears less and less of what waits, and then gets it all', async (status) => {
  // One access token serves the whole simulated hour, so it must not run out on the way.
  state.accounts.lifetimes.access = 1e9
  await driveOffline()
  const { sendWhatWaits } = await import('./syncPass')
  const user = { userId: LIN, accessToken: stage.accessToken }
  const pass = (isTimed: boolean) => stage.untilDone(sendWhatWaits(user, { isTimed }))
  moods.calm()
  moods.refuse(status)
  const perMinute: number[] = []
  for (let minute = 0; minute < 60; minute += 1) {
    const before = state.requests.length
    for (let tenth = 0; tenth < 6; tenth += 1) {
      await pass(true)
      await phone.wait(10_000)
    }
    perMinute.push(state.requests.length - before)
  }
  // Six passes a minute make 240 in the last 40 minutes. An average below 3 allows fewer than 120
  // requests for them, so many passes must send nothing at all. The first 20 minutes are left out,
  // as the waits are still growing then.
  const last = perMinute.slice(20).reduce((sum, requests) => sum + requests, 0) / 40
  expect(last).toBeLessThan(3)
  moods.calm()
  // The user is back in the app.
  for (let round = 0; round < 4; round += 1) await pass(false)
  expect(isSent()).toBe(true)
})
