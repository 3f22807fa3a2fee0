/*
 * Polls the dev server's state once a second, hands it to the caller and redraws the desk's lists
 * when it differs from the last one drawn. Buttons send their change to the server, and the page
 * follows from the next state read, so the server stays the one source of what is shown. The same
 * state sets the module-wide `online`, which `network` gives to others together with a call when
 * the connection returns.
 */
import { button, byId, choice, copyButton, element, tell } from './controls'
import type { Account } from './phoneLink'
import { drawRegistrations, entrySwitch, type WaitingRegistration } from './registrationsPanel'
import { drawResults, type Published } from './resultsPanel'
import { drawReviews, type WaitingReview } from './reviewsPanel'
import { type Words, write } from './words'

interface Mood {
  kind: string
  ms?: number
  status?: number
  path?: string
  times?: number
  redirect?: boolean
}

export interface ServerState {
  /** Another one after each start of the server. */
  server: string
  /**
   * Without a password the account gets neither a sign-in button nor a password to copy, only its
   * phone number.
   */
  accounts: { name: string; phone: string; password: string | null }[]
  /** The last drive of a stage. */
  run: { stage: string; state: 'open' | 'arrived' | 'published' } | null
  /** Places along the route where an explore trip still waits for a check-in. */
  stops: { name: string; metres: number }[]
  codes: { phone: string; code: string }[]
  registrations: WaitingRegistration[]
  by_approval: boolean
  crews: { id: string; name: string }[]
  results: Published[]
  reviews: WaitingReview[]
  moods: Mood[]
  requests: { method: string; path: string; status: number }[]
}

/**
 * Each key but calm and login-redirect equals the `kind` of its mood, because draw() finds the
 * button to mark by that kind. A new entry whose key differs needs a case of its own there.
 */
const MOODS: Record<string, { label: Words; hint: Words; moods: Mood[] }> = {
  calm: { label: ['正常', 'Calm'], hint: ['服务器马上应答。', 'The server answers at once.'], moods: [] },
  slow: {
    label: ['很慢', 'Slow'],
    hint: ['每个应答都晚 3 秒到。', 'Each answer comes 3 seconds late.'],
    moods: [{ kind: 'slow', ms: 3000 }],
  },
  refuse: {
    label: ['报错', 'Error'],
    hint: ['每个请求都得到 503。', 'Each request gets a 503.'],
    moods: [{ kind: 'refuse', status: 503 }],
  },
  'lose-answer': {
    label: ['丢应答', 'Lossy'],
    hint: [
      '数据已经存下，应答却在路上丢了。应用会重发，服务器上不该出现重复。',
      'The data is stored, and the answer gets lost. The app sends it again, and nothing may be there twice.',
    ],
    moods: [{ kind: 'lose-answer' }],
  },
  'login-page': {
    label: ['登录页', 'Hotel'],
    hint: [
      '像酒店的无线网络：每个请求都得到 200 和一张网页。什么都不该丢。',
      'A hotel’s Wi-Fi: each request gets a 200 and its login page. Nothing may be lost.',
    ],
    moods: [{ kind: 'login-page' }],
  },
  'login-redirect': {
    label: ['跳转', 'Redirect'],
    hint: [
      '同样是酒店的无线网络，但每个请求先被转到登录页。',
      'The same Wi-Fi, but each request is first sent on to the login page.',
    ],
    moods: [{ kind: 'login-page', redirect: true }],
  },
  unreachable: {
    label: ['断网', 'Offline'],
    hint: ['像进了无人区：请求到不了服务器。', 'As in no man’s land: no request reaches the server.'],
    moods: [{ kind: 'unreachable' }],
  },
}

const BY_TESTS: Words = ['由测试设定，只影响一部分请求。', 'Set by a test, for some of the requests.']

const ANY_PHONE: Words = [
  '任何手机号都能用验证码登录，验证码会出现在这里。',
  'Any phone number signs in by a code, which appears here.',
]

const REFRESH_MS = 1000

let online = true
const returnListeners = new Set<() => void>()

/** The phone's own idea of its network: gone while the server can't be reached at all. */
export const network = {
  isOnline: () => online,
  onReturn(listener: () => void): () => void {
    returnListeners.add(listener)
    return () => returnListeners.delete(listener)
  },
}

/**
 * Listeners run only on the step from offline to online, not on each poll. `online` is set first,
 * so isOnline() is already true inside them, and the copy keeps the round unchanged when one of
 * them adds or removes a listener.
 */
function setOnline(now: boolean): void {
  const returns = now && !online
  online = now
  if (returns) for (const listener of [...returnListeners]) listener()
}

export const askServer = (): Promise<ServerState> => fetch('/dev/desk').then((answer) => answer.json())

/** The server's mood, what the app asks of it, and who can sign in. `onState` gets null while there is no answer. */
export function serverPanel(signIn: (account: Account) => void, onState: (state: ServerState | null) => void): void {
  // JSON text of the state drawn last; empty at first, so the first answer is always drawn.
  let drawn = ''

  const showMood = choice(
    'mood',
    Object.entries(MOODS).map(([key, { label }]) => [key, label]),
    (key) => setMoods(MOODS[key]?.moods ?? []),
  )

  const showEntry = entrySwitch()

  async function setMoods(moods: Mood[]): Promise<void> {
    await tell('PUT', 'moods', moods)
    // Shows the new mood at once instead of at the next poll.
    await refresh()
  }

  function draw(state: ServerState): void {
    const { accounts, codes, moods, requests } = state
    drawRegistrations(state.registrations)
    showEntry(state.by_approval)
    drawResults(state)
    drawReviews(state.reviews)
    const [first, ...others] = moods
    // Only a single mood without path or times matches a button. [] gives calm, one login-page
    // with redirect gives login-redirect, and a refuse for /points with times 2 gives null, which
    // marks no button and shows BY_TESTS.
    const plain = others.length === 0 && !first?.path && !first?.times
    const key = !plain ? null : first?.redirect ? 'login-redirect' : (first?.kind ?? 'calm')
    showMood(key)
    write(byId('mood-hint'), (key && MOODS[key]?.hint) || BY_TESTS)
    byId('net-sign').classList.toggle('off', key === 'unreachable')
    // An unreachable mood limited to some paths or times has the key null, so the phone stays
    // online then.
    setOnline(key !== 'unreachable')

    // The server sends the latest request last; here it comes first. reverse() changes the state's
    // own array, which is why refresh() must take its JSON text before drawing: otherwise the
    // comparison would see the turned order.
    byId('requests').replaceChildren(
      ...requests.reverse().map(({ method, path, status }) => {
        const row = document.createElement('li')
        // A status of 0 is shown as × and counts as bad, like 404 or 503; a redirect such as 302
        // is good.
        const good = status >= 200 && status < 400
        row.append(element('b', status ? String(status) : '×', good ? '' : 'bad'), element('span', method))
        row.append(element('span', path.replace('/api/v1', '')))
        row.title = path
        return row
      }),
    )
    if (requests.length === 0)
      byId('requests').append(element('li', ['应用还没有发出请求。', 'The app has asked for nothing yet.']))

    byId('accounts').replaceChildren(
      ...accounts.map(({ name, phone, password }) => {
        const row = document.createElement('li')
        row.append(element('span', name))
        if (password) row.append(button(['登录', 'Sign in'], () => signIn({ identity: phone, password }), 'copy'))
        row.append(copyButton(phone))
        if (password) row.append(copyButton(password, ['密码', 'Pass']))
        return row
      }),
    )
    // The server sorts the codes by the time they were sent, newest first, so these are the latest
    // two.
    byId('codes').replaceChildren(
      ...codes.slice(0, 2).map(({ phone, code }) => {
        const row = document.createElement('div')
        row.append(element('span', [`${phone} 的验证码`, `Code for ${phone}`]), copyButton(code))
        return row
      }),
    )
    if (codes.length === 0) byId('codes').append(element('p', ANY_PHONE))
  }

  async function refresh(): Promise<void> {
    const state = await askServer()
    // Called on every poll, changed or not, and before anything is drawn.
    onState(state)
    // Drawn anew only on a change, so that a button isn't replaced under the pointer.
    const text = JSON.stringify(state)
    if (text !== drawn) draw(state)
    // Set only after draw() has succeeded, so a state whose drawing threw is tried again.
    drawn = text
  }

  // A hidden page doesn't poll. A failed poll reports null, while the lists keep what was drawn
  // last.
  const keepFresh = () => {
    if (!document.hidden) refresh().catch(() => onState(null))
  }
  keepFresh()
  setInterval(keepFresh, REFRESH_MS)
}
