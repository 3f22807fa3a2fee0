import { byId, choice, copyButton, element, tell } from './controls'
import { drawRegistrations, entrySwitch, type WaitingRegistration } from './registrationsPanel'
import { drawCrews } from './resultsPanel'
import { drawReviews, type WaitingReview } from './reviewsPanel'

interface Mood {
  kind: string
  ms?: number
  status?: number
  path?: string
  times?: number
  redirect?: boolean
}

interface ServerState {
  accounts: { name: string; phone: string; password: string | null }[]
  codes: { phone: string; code: string }[]
  registrations: WaitingRegistration[]
  by_approval: boolean
  crews: { id: string; name: string }[]
  reviews: WaitingReview[]
  moods: Mood[]
  requests: { method: string; path: string; status: number }[]
}

const MOODS: Record<string, { label: string; hint: string; moods: Mood[] }> = {
  calm: { label: '正常', hint: '服务器马上应答。', moods: [] },
  slow: { label: '很慢', hint: '每个应答都晚 3 秒到。', moods: [{ kind: 'slow', ms: 3000 }] },
  refuse: { label: '报错', hint: '每个请求都得到 503。', moods: [{ kind: 'refuse', status: 503 }] },
  'lose-answer': {
    label: '丢应答',
    hint: '数据已经存下，应答却在路上丢了。应用会重发，服务器上不该出现重复。',
    moods: [{ kind: 'lose-answer' }],
  },
  'login-page': {
    label: '登录页',
    hint: '像酒店的无线网络：每个请求都得到 200 和一张网页。什么都不该丢。',
    moods: [{ kind: 'login-page' }],
  },
  'login-redirect': {
    label: '跳转',
    hint: '同样是酒店的无线网络，但每个请求先被转到登录页。',
    moods: [{ kind: 'login-page', redirect: true }],
  },
  unreachable: { label: '断网', hint: '像进了无人区：请求到不了服务器。', moods: [{ kind: 'unreachable' }] },
}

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

function setOnline(now: boolean): void {
  const returns = now && !online
  online = now
  if (returns) for (const listener of [...returnListeners]) listener()
}

/** The server's mood, what the app asks of it, and who can sign in. */
export function serverPanel() {
  let drawn = ''

  const showMood = choice(
    'mood',
    Object.entries(MOODS).map(([key, { label }]) => [key, label]),
    (key) => setMoods(MOODS[key]?.moods ?? []),
  )

  const showEntry = entrySwitch()

  async function setMoods(moods: Mood[]): Promise<void> {
    await tell('PUT', 'moods', moods)
    await refresh()
  }

  function draw({ accounts, codes, registrations, by_approval, crews, reviews, moods, requests }: ServerState): void {
    drawRegistrations(registrations)
    showEntry(by_approval)
    drawCrews(crews)
    drawReviews(reviews)
    const [first, ...others] = moods
    const plain = others.length === 0 && !first?.path && !first?.times
    const key = !plain ? null : first?.redirect ? 'login-redirect' : (first?.kind ?? 'calm')
    showMood(key)
    byId('mood-hint').textContent = key ? (MOODS[key]?.hint ?? '') : '由测试设定，只影响一部分请求。'
    byId('net-sign').classList.toggle('off', key === 'unreachable')
    setOnline(key !== 'unreachable')

    byId('requests').replaceChildren(
      ...requests.reverse().map(({ method, path, status }) => {
        const row = document.createElement('li')
        const good = status >= 200 && status < 400
        row.append(element('b', status ? String(status) : '断开', good ? '' : 'bad'), element('span', method))
        row.append(element('span', path.replace('/api/v1', '')))
        row.title = path
        return row
      }),
    )
    if (requests.length === 0) byId('requests').append(element('li', '应用还没有发出请求。'))

    byId('accounts').replaceChildren(
      ...accounts.map(({ name, phone, password }) => {
        const row = document.createElement('li')
        row.append(element('span', name), copyButton(phone))
        if (password) row.append(copyButton(password, '密码'))
        return row
      }),
    )
    byId('codes').replaceChildren(
      ...codes.slice(0, 2).map(({ phone, code }) => {
        const row = document.createElement('div')
        row.append(element('span', `${phone} 的验证码`), copyButton(code))
        return row
      }),
    )
    if (codes.length === 0) byId('codes').append(element('p', '任何手机号都能用验证码登录，验证码会出现在这里。'))
  }

  async function refresh(): Promise<void> {
    const text = await fetch('/dev/desk').then((answer) => answer.text())
    // Drawn anew only on a change, so that a button isn't replaced under the pointer.
    if (text !== drawn) draw(JSON.parse(text))
    drawn = text
  }

  const keepFresh = () => {
    if (!document.hidden) refresh().catch(() => {})
  }
  keepFresh()
  setInterval(keepFresh, REFRESH_MS)
}
