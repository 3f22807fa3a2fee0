/*
 * Checks that the length of a trip is right although the phone's clock jumps an hour forward on
 * the way, both for a driver who stays signed in and for one who signs out before the jump and in
 * again after it.
 */
import { expect, test } from 'vitest'
import { devServer } from '../../../test/devServer'
import { ExplorePhone, journeysOf } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'

const server = devServer()
const phone = freshPhone()
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'
const HOUR_MS = 3_600_000

test.each(['stays', 'signs out and in'])(
  'a phone an hour behind is set right by the network on a trip, whose driver %s',
  async (how) => {
    server.state.accounts.lifetimes.access = 1e9
    phone.setClock(-HOUR_MS)
    await explore.restart(LIN)
    const trip = await explore.prepare()
    explore.state.start(trip)
    await explore.drive(300)
    if (how !== 'stays') {
      phone.signIn(null)
      await explore.state.hydrate(null)
      await phone.settle()
    }
    phone.setClock(HOUR_MS)
    await phone.wait(60_000)
    if (how !== 'stays') await explore.enter(LIN)
    await explore.drive(240)
    void explore.state.finish({ early: false, reason: null })
    await explore.flush()
    const [journey] = journeysOf(LIN)
    const took = (Date.parse(journey?.finish?.ended_at ?? '') - Date.parse(journey?.startedAt ?? '')) / 1000
    // 300 seconds of driving, 60 of waiting and 240 of driving make 600. With the jump of the
    // clock counted in, it would be 4200.
    expect(took).toBeLessThan(700)
  },
)
