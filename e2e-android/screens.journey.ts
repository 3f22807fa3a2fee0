import { addressOf, fillAccount, NONSENSE, nonsensical, SCREENS, type Screen, WORDS } from '../e2e/screens'
import { expect, openRoute, press, server, shownTexts, start, startSignedIn, test, until } from './app'
import { findElement, findPressable } from './screen'

// Every screen opens on a phone, and leads back from there.

/** What the screen shows once it has come to rest. Some show a time that runs. */
async function atRest(path: string): Promise<string[]> {
  let last = ''
  return until(`${path.slice(0, 100)} at rest`, () => {
    const texts = shownTexts()
    const now = texts.join(' · ').replace(/\d/g, '0')
    const isLoading =
      texts.some((text) => WORDS.loading.test(text)) ||
      findElement(({ type }) => /ActivityIndicator|ProgressBar/.test(type))
    const rests = now !== '' && now === last && !isLoading
    last = now
    return rests && texts
  })
}

/** What is wrong with the pages at these addresses. */
async function faultsOf(paths: string[]): Promise<string[]> {
  const faults: string[] = []
  for (const path of paths) {
    const complain = (what: string) => faults.push(`${path.slice(0, 100)}: ${what}`)
    await openRoute(path)
    const broken = (await atRest(path)).find((text) => WORDS.broken.test(text))
    if (broken) complain(`it says "${broken}"`)
    if (findPressable(/^发现/)) continue
    if (findPressable(WORDS.back)) await press(WORDS.back)
    else complain('there is no way back')
  }
  return faults
}

const about = (screen: Screen) => addressOf(screen, server.state)

/** Without parameters, or with one of the kinds of nonsense, in turn. The browser's journey tries them all. */
const oddly = (screen: Screen, index: number) =>
  index % 3 ? nonsensical(screen, NONSENSE[index % NONSENSE.length] ?? '') : screen.path

const ASKING = SCREENS.filter(({ parameters }) => parameters.length > 0)

test('every screen opens for a signed-in user', async () => {
  fillAccount(server.state)
  await startSignedIn()
  expect(await faultsOf([...SCREENS.map(about), ...ASKING.map(oddly)])).toEqual([])
}, 300_000)

test('every screen opens while nobody is signed in', async () => {
  fillAccount(server.state)
  await start()
  await press('同意')
  expect(await faultsOf(SCREENS.map((screen, index) => (index % 2 ? about(screen) : oddly(screen, index))))).toEqual([])
})
