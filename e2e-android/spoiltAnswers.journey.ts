import { jest } from '@jest/globals'
import { addressOf, fillAccount, SCREENS, WORDS } from '../e2e/screens'
import { kill, openRoute, press, server, shownTexts, start, startSignedIn, test, until, wait } from './app'

/** Other mistakes: SEED=2 npm run journey spoiltAnswers */
const SEED = Number(process.env.SEED ?? 1)
/** Without the tokens there would be nobody to ask for. */
const PATH = /^(?!.*\/(auth|chat-service)\/)/
const LOOK_MS = 500

const isBroken = () => shownTexts().some((text) => WORDS.broken.test(text))

test('answers with mistakes in them break no page for longer than the server makes them, nor after a restart', async () => {
  fillAccount(server.state)
  await startSignedIn()
  const paths = SCREENS.map((screen) => addressOf(screen, server.state))
  jest.spyOn(console, 'error').mockImplementation(() => {})

  async function openAll(spoil: (index: number) => () => void): Promise<void> {
    for (const [index, path] of paths.entries()) {
      const calm = spoil(index)
      await openRoute(path)
      await wait(LOOK_MS)
      calm()
      if (!isBroken()) continue
      await press('再试一次')
      await until(`${path} whole again`, () => !isBroken())
    }
  }
  await openAll((index) => server.moods.spoil(SEED * 1000 + index, { path: PATH }))
  await kill()
  await start()
  await openAll(() => () => {})
  // What the app has made of an id with a mistake in it.
  server.state.mistakes.length = 0
}, 600_000)
