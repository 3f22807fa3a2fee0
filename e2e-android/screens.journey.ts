/*
 * Fills the account, signs in, and expects no faults from the address of each entry in SCREENS.
 */
import { addressOf, fillAccount, SCREENS } from '../e2e/screens'
import { expect, server, startSignedIn, test } from './app'
import { faultsOf } from './openScreens'

test('every screen opens for a signed-in user, and leads back', async () => {
  fillAccount(server.state)
  await startSignedIn()
  expect(await faultsOf(SCREENS.map((screen) => addressOf(screen, server.state)))).toEqual([])
}, 300_000)
