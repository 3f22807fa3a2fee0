import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { ACTIVITIES, ROUTES } from '../dev-server/explore/catalogue'
import { beginSignedIn, newPhone, openApp, server } from './app'
import { beginStage } from './ride'
import { fillAccount } from './screens'

// Somebody looks at a page while the organiser, the operator or their own other phone changes what it shows. Nobody
// touches the phone; only its clock goes on.

const USER = 'user-linyuan'
const EVENT = 'event-yadan'
const STAGE = 'stage-yadan-1'
const TOWN = 'route-dunhuang-town'
const GROUP = `@TGS#${EVENT}`
const IN_GROUP = `groupId=${encodeURIComponent(GROUP)}`
const MINUTE_MS = 60_000

function change<T extends object>(one: T | undefined, changes: Partial<T>): void {
  if (!one) throw new Error('It is not there')
  Object.assign(one, changes)
}
const idOf = (one: { id: string } | undefined): string => one?.id ?? ''
const group = () => server.state.groups.get(GROUP)
const story = () => server.state.stories.list(USER)[0]

const refuse = (path: string) => () => server.moods.refuse(403, { path, detail: '没有权限' })
const calm = () => server.moods.calm()
const unmute = () => change(group(), { mutedAll: false })
const announce = () => change(group(), { announcement: '集合改到东门' })
const write = (ms: number) => () => change(story(), { readyAt: Date.now() + ms })
const submit = () =>
  server.state.siteSubmissions.add({ userId: USER, storyId: idOf(story()), title: '一程', author: '老林' })
const publish = () => server.state.siteSubmissions.decide('1', true)
const reject = () => server.state.contributions.decide(idOf(server.state.contributions.list(USER)[0]), 'rejected')
const penalise = () => server.state.results.penalise(STAGE, USER, { label: '闯入禁区', ms: 600_000, reason: '' })
const release = (stage: string) => () => server.state.results.release(stage, 'preliminary')
const rename = () => server.state.profiles.change(USER, { nickname: '老林到家了' })
const renameEvent = () => change(server.state.events.get('event-qilian'), { name: '祁连山秋季赛' })
const renameRoute = () =>
  change(
    ROUTES.find(({ id }) => id === TOWN),
    { tagline: '午饭就在路上' },
  )
const letIn = () => ACTIVITIES.find(({ id }) => id === 'activity-corridor')?.members.push(USER)

function reply(): void {
  const [feedback] = server.state.feedback.all
  if (feedback) server.state.feedback.answer(feedback, { status: 'done', reply: '大字来了。' })
}

function walkElsewhere(): void {
  const startedAt = new Date().toISOString()
  const walk = server.state.journeys.start(USER, { clientId: 'other', routeId: TOWN, uploadScope: 'full', startedAt })
  walk.finish = { ended_at: startedAt, early: false, reason: null, distance_m: 900 }
}

function tellResult(): void {
  release('stage-yadan-2')()
  server.state.notices.tell(USER, { kind: 'results', title: 'SS2 的成绩公布了' })
}

type Text = string | RegExp
interface Row {
  path: string
  before?: () => unknown
  says: Text
  happens: () => unknown
  /** Without it the page no longer says what it said. */
  tells?: Text
  /** What changes seldom is asked for more seldom. */
  minutes?: 5 | 10
}

const ROWS: Row[] = [
  { path: `/chat?${IN_GROUP}`, before: () => change(group(), { mutedAll: true }), says: /全员禁言/, happens: unmute },
  { path: `/chat?${IN_GROUP}`, says: /提前 5 分钟排队/, happens: announce, tells: '集合改到东门' },
  { path: `/chat-info?${IN_GROUP}`, before: refuse('/chat/groups'), says: '没有权限', happens: calm },
  { path: '/data-sync', before: refuse('/my-tracks'), says: /没取到|没有权限/, happens: calm },
  { path: '/my-feedback', before: refuse('/feedback'), says: '没有权限', happens: calm, tells: '计划做' },
  { path: '/my-feedback', says: '计划做', happens: reply, tells: /大字来了/ },
  { path: '/stories', before: write(MINUTE_MS * 60), says: /正在写/, happens: write(0) },
  { path: '/site-submissions', before: submit, says: '审核中', happens: publish, tells: '已发布' },
  { path: '/route-contribute', says: '需补充', happens: reject, tells: /已经有人分享过/ },
  { path: `/result-stage?eventId=${EVENT}&stageId=${STAGE}`, says: '初步成绩', happens: penalise, tells: '闯入禁区' },
  { path: '/results-archive', says: /SS1/, happens: tellResult, tells: /SS2/ },
  { path: '/results-archive', says: /SS2/, happens: release('stage-yadan-3'), tells: /SS3/, minutes: 10 },
  { path: '/profile', says: '老林在路上', happens: rename, tells: '老林到家了', minutes: 5 },
  { path: '/explore-history', says: /走过 1 条路线/, happens: walkElsewhere, tells: /走过 2 条路线/, minutes: 5 },
  { path: '/', says: '祁连山高原探索拉力赛', happens: renameEvent, tells: '祁连山秋季赛', minutes: 5 },
  { path: `/explore-route?routeId=${TOWN}`, says: /会唱歌/, happens: renameRoute, tells: '午饭就在路上', minutes: 5 },
  { path: '/explore-start?routeId=route-corridor', says: '报名通过后才能出发', happens: letIn, minutes: 10 },
]

const isThere = (page: Page, text: Text) => page.getByText(text).first()

test('each page that stays open tells what has changed', async () => {
  const phone = await newPhone()
  await phone.clock.install()
  const page = await openApp(phone)
  await beginSignedIn(page)
  fillAccount(server.state)
  release(STAGE)()
  for (const { path, before, says, happens, tells, minutes = 1 } of ROWS) {
    before?.()
    await page.goto(server.url + path)
    await isThere(page, says).waitFor()
    happens()
    await page.clock.runFor((minutes + 0.5) * MINUTE_MS)
    await (tells ? isThere(page, tells).waitFor() : isThere(page, says).waitFor({ state: 'detached' }))
  }
})

test('on a stage the network is for the drive, also when it returns', async () => {
  const { page } = await beginStage()
  await page.evaluate('ranvikDesk.setPace(3), ranvikDesk.start()')
  await page.clock.runFor(20_000)
  server.state.requests = []
  await page.clock.runFor(MINUTE_MS)
  await page.context().setOffline(true)
  await page.clock.runFor(5000)
  await page.context().setOffline(false)
  await page.clock.runFor(30_000)
  await expect.poll(() => server.state.requestsTo('/users/me').length).toBeGreaterThan(0)
  const asked = server.state.requests.filter(({ method }) => method === 'GET').map(({ path }) => path)
  // Besides the session only whether the stage still takes place.
  const plan = ['/api/v1/mobile/events', `/api/v1/mobile/events/${EVENT}/stage-tasks`]
  expect(new Set(asked)).toEqual(new Set(['/api/v1/users/me', ...plan]))
})
