import { type AxeResults, source as axe, type RunOptions } from 'axe-core'
import type { Page } from 'playwright-core'
import { beforeEach, expect, test } from 'vitest'
import { newPhone, openApp, openTab, press, server, signIn } from './app'
import { type Look, lookAtScreen } from './screenLook'
import { addressOf, fillAccount, NONSENSE, nonsensical, SCREENS, type Screen, WORDS } from './screens'

// Every screen opens by its address, on its own, as a link does it. Not in each setting with each other, which would be
// thousands: every two settings meet on every screen. It happens inside a page that stays, since a fresh load costs
// three times as much; the app drops all it shows and begins at the address, as after the browser's way back.

const SIZES = { phone: [360, 640], upright: [800, 1280], lying: [1280, 800] } as const

declare global {
  interface Window {
    axe: { run: (root: Document, options: RunOptions) => Promise<AxeResults> }
  }
}

/** What the address is about; a number is one of the kinds of nonsense. */
type About = 'what exists' | 'nothing' | number

interface Person {
  dark: boolean
  signedIn: boolean
  phone: About[]
  tablet: About[]
}

const PEOPLE: Person[] = [
  { dark: false, signedIn: true, phone: ['what exists', 0, 1], tablet: [] },
  { dark: true, signedIn: true, phone: ['nothing'], tablet: ['what exists', 4] },
  { dark: false, signedIn: false, phone: [2], tablet: ['nothing'] },
  { dark: true, signedIn: false, phone: ['what exists'], tablet: [3] },
]

function addressesOn(size: 'phone' | 'tablet', person: Person, screen: Screen): string[] {
  if (screen.parameters.length === 0) {
    return (person.dark === person.signedIn) === (size === 'tablet') ? [screen.path] : []
  }
  return person[size].map((about) => {
    if (about === 'what exists') return addressOf(screen, server.state)
    return about === 'nothing' ? screen.path : nonsensical(screen, NONSENSE[about] ?? '')
  })
}

const PATIENCE_MS = 30_000
const LAYOUT_MS = 2000

/** The chat asks for its news all the time. */
const isForEver = (url: string) => url.includes('/chat-service/news')

/** The page's complaints, and the requests that are under way. */
function listen(page: Page) {
  const complaints: string[] = []
  const asked = new Set<object>()
  page.on('console', (message) => {
    if (/error|warning/.test(message.type())) complaints.push(`${message.text()} ${message.location().url}`)
  })
  page.on('pageerror', ({ message }) => complaints.push(message))
  page.on('request', (request) => !isForEver(request.url()) && asked.add(request))
  page.on('requestfinished', (request) => asked.delete(request))
  page.on('requestfailed', (request) => asked.delete(request))
  return { complaints, asked }
}

/** What the screen shows once all answers have come and nothing changes any more. */
async function atRest(page: Page, asked: Set<object>): Promise<Look> {
  let last = ''
  let restsSince = Number.POSITIVE_INFINITY
  for (const end = Date.now() + PATIENCE_MS; ; await page.waitForTimeout(40)) {
    const look = await page.evaluate(lookAtScreen, WORDS)
    const rests = look.texts !== '' && look.texts === last && look.loading.length === 0 && asked.size === 0
    restsSince = rests ? Math.min(restsSince, Date.now()) : Number.POSITIVE_INFINITY
    // Some sizes follow once a browser has laid out the page, which a busy one does later.
    if (rests && (look.faults.length === 0 || Date.now() - restsSince > LAYOUT_MS)) return look
    if (Date.now() > end) return { ...look, faults: [...look.faults, `it doesn't come to rest: ${look.loading}`] }
    last = look.texts
  }
}

/** What the checks for people who can't see, or use no finger, don't have to say here. */
const EXCUSED = {
  // Some colours are given, and a link inside a text is one of them.
  'color-contrast': { enabled: false },
  'link-in-text-block': { enabled: false },
  // It counts the characters of the icon font as words that the name lacks.
  'label-content-name-mismatch': { enabled: false },
  // In a browser a picture's frame has the name of the picture in it.
  'aria-prohibited-attr': { enabled: false },
  // The browser itself lets the keys scroll what has nothing to press.
  'scrollable-region-focusable': { enabled: false },
}

/** What somebody would stumble over who can't see the screen, or uses no finger. */
const barriers = async (page: Page): Promise<string[]> =>
  await page.evaluate(async (rules) => {
    const { violations } = await window.axe.run(document, { resultTypes: ['violations'], rules })
    return violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 200)}`))
  }, EXCUSED)

/** What is wrong with the way back, if anything. */
async function leave(page: Page, button: string | undefined): Promise<string | null> {
  if (!button) return 'there is no way back'
  const before = page.url()
  try {
    await page.getByRole('button', { name: button, exact: true }).first().click({ timeout: PATIENCE_MS })
    await page.waitForURL(({ href }) => href !== before, { waitUntil: 'commit', timeout: PATIENCE_MS })
    return null
  } catch (error) {
    return `"${button}" leads nowhere: ${String(error).split('\n')[0]}`
  }
}

/** Two of these phones are one user's, and the chat is on one phone at a time. */
const isChatElsewhere = (complaint: string) => /status of 401 .*\/api\/chat-service\//.test(complaint)

/** The browser's own line for an answer that says no, as it has to for what doesn't exist. */
const isRefusal = (complaint: string) => /status of 4\d\d .*\/api\//.test(complaint)

async function start({ dark, signedIn }: Person): Promise<Page> {
  const phone = await newPhone({ dark })
  phone.setDefaultTimeout(60_000)
  // Errors are told with the screen that they belong to.
  phone.removeAllListeners('weberror')
  await phone.grantPermissions(['geolocation', 'camera'])
  await phone.setGeolocation({ latitude: 40.5, longitude: 94.4, accuracy: 5 })
  const page = await openApp(phone)
  await press(page, '同意')
  if (signedIn) {
    await openTab(page, '我的')
    await signIn(page, '13800000001')
  }
  return page
}

/** A busy machine needs minutes for all screens: each part is a test that ends in time. */
const PARTS = 4

/** What this person finds wrong, on every fourth screen. */
async function openPart(part: number, person: Person): Promise<string[]> {
  const page = await start(person)
  await page.evaluate(axe)
  const { complaints, asked } = listen(page)
  const found: string[] = []

  async function open(path: string, isNonsense: boolean, setting: string): Promise<void> {
    complaints.length = 0
    await page.evaluate((to) => {
      history.replaceState(null, '', to)
      dispatchEvent(new PopStateEvent('popstate'))
    }, path)
    const { faults, hasTabBar, wayBack } = await atRest(page, asked)
    if (!isNonsense) faults.push(...(await barriers(page)))
    const stuck = hasTabBar ? null : await leave(page, wayBack)
    const said = complaints.filter((complaint) => !isChatElsewhere(complaint) && (!isNonsense || !isRefusal(complaint)))
    for (const fault of [...faults, ...said, ...(stuck ? [stuck] : [])]) {
      found.push(`${path.slice(0, 100)} (${setting}): ${fault}`)
    }
  }

  for (const [size, [width, height]] of Object.entries(SIZES)) {
    await page.setViewportSize({ width, height })
    const setting = `${size}, ${person.dark ? 'dark' : 'light'}, signed ${person.signedIn ? 'in' : 'out'}`
    for (const [index, screen] of SCREENS.entries()) {
      if (index % PARTS !== part) continue
      // A tablet stands upright for half of the screens, and lies for the others.
      if (size === (Math.floor(index / PARTS) % 2 ? 'lying' : 'upright')) continue
      for (const path of addressesOn(size === 'phone' ? 'phone' : 'tablet', person, screen)) {
        await open(path, path !== screen.path && path !== addressOf(screen, server.state), setting)
      }
    }
  }
  return found
}

beforeEach(() => fillAccount(server.state))

test.each(Array.from({ length: PARTS }, (_, part) => part))(
  'every screen opens by its address, in every setting, and there is a way back (part %i)',
  async (part) => {
    expect((await Promise.all(PEOPLE.map((person) => openPart(part, person)))).flat()).toEqual([])
  },
)
