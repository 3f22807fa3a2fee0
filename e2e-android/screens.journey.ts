import { readdirSync } from 'node:fs'
import { expect, openRoute, press, shownTexts, start, startSignedIn, test, until } from './app'

// Every screen opens on a phone. They are found by themselves; what a screen needs to know comes in the query.

const QUERY = new URLSearchParams({ eventId: 'event-yadan', stageId: 'stage-yadan-1', groupId: '@TGS#event-yadan' })

const routes = readdirSync('src/app', { recursive: true, encoding: 'utf8' })
  .filter((file) => /^(?!.*[+_]).*\.tsx$/.test(file))
  .map((file) => `/${file.replace(/\.tsx$/, '')}`)

/** What the screens show once they have come to rest. */
async function openAll(): Promise<Record<string, string>> {
  const seen: Record<string, string> = {}
  for (const route of routes) {
    await openRoute(`${route}?${QUERY}`)
    let last = ''
    await until(`open ${route}`, () => {
      // Some pages show a time that runs.
      const now = shownTexts().join(' · ').replace(/\d/g, '0')
      const atRest = now !== '' && now === last
      last = now
      return atRest
    })
    seen[route] = last
  }
  return seen
}

const BROKEN = /这个页面出了点问题/

const broken = (seen: Record<string, string>) => Object.entries(seen).filter(([, texts]) => BROKEN.test(texts))

test('every screen opens for a signed-in user', async () => {
  await startSignedIn()
  expect(broken(await openAll())).toEqual([])
})

test('every screen opens while nobody is signed in', async () => {
  await start()
  await press('同意')
  expect(broken(await openAll())).toEqual([])
})
