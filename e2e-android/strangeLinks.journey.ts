/*
 * Opens screens by addresses with missing or nonsensical parameters, signed in and signed out, and
 * expects no faults.
 */
import { addressOf, fillAccount, NONSENSE, nonsensical, SCREENS, type Screen } from '../e2e/screens'
import { expect, press, server, start, startSignedIn, test } from './app'
import { faultsOf } from './openScreens'

/** Without parameters, or with one of the kinds of nonsense, in turn. The browser's journey tries them all. */
const oddly = (screen: Screen, index: number) =>
  index % 3 ? nonsensical(screen, NONSENSE[index % NONSENSE.length] ?? '') : screen.path

test('a screen opens and leads back whatever its address says', async () => {
  await startSignedIn()
  const asking = SCREENS.filter(({ parameters }) => parameters.length > 0)
  expect(await faultsOf(asking.map(oddly))).toEqual([])
}, 300_000)

test('every screen opens while nobody is signed in, and leads back', async () => {
  fillAccount(server.state)
  await start()
  await press('同意')
  // Odd indexes get a proper address and even ones an odd one. Of those, 0 and 6 come without
  // parameters, since they divide by three, while 2 and 4 carry nonsense.
  const about = (screen: Screen, index: number) => (index % 2 ? addressOf(screen, server.state) : oddly(screen, index))
  expect(await faultsOf(SCREENS.map(about))).toEqual([])
}, 300_000)
