import { WORDS } from '../e2e/screens'
import { openRoute, press, shownTexts, until } from './app'
import { findElement, findPressable } from './screen'

/** What the screen shows once it has come to rest. Some show a time that runs. */
async function atRest(path: string): Promise<string[]> {
  let last = ''
  return until(`${path.slice(0, 100)} at rest`, () => {
    const texts = shownTexts().filter((text) => !WORDS.tab.test(text))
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
export async function faultsOf(paths: string[]): Promise<string[]> {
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
