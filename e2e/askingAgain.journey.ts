/*
 * Browser journeys against the dev server, checking that a page catches up by itself or offers a
 * way to, after refusals, lost polls, an ended session or a registration that opens meanwhile. The
 * tests make trouble through server.moods or by changing server.state directly, then wait for text
 * on the page. The order counts: a page has to have met the trouble before the server is calmed,
 * or the recovery goes untested. Where time matters, the browser's clock is moved by hand.
 */
import type { Page, Response } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { agreeToTerms, beginSignedIn, newPhone, openApp, openTab, PASSWORD, press, server } from './app'

// The world goes on while somebody looks at a page, and the server has its bad moments. Nobody has to leave the page.

const LINYUAN = '13800000001'
const SUHE = '13800000002'
const DEMO = encodeURIComponent('@TGS#event-yadan')
const TEN_MINUTES_MS = 600_000

/**
 * Gives the server's own event object, so what a test assigns to it takes effect at the server.
 */
function qilian() {
  const event = server.state.events.get('event-qilian')
  if (!event) throw new Error('no event')
  return event
}

/**
 * Waits until the first match in document order is visible, and fails by timeout. Immediate checks
 * such as count() come after it, since they don't wait.
 */
const see = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor()

test('a start asks everything once, and so does each tab', async () => {
  const phone = await newPhone()
  await phone.clock.install()
  const page = await openApp(phone)
  await beginSignedIn(page, LINYUAN)
  // On a busy machine the parts of a page come seconds apart. For a phone whose time goes as slowly they don't.
  await page.clock.pauseAt(Date.now() + 1000)
  // Every 100 ms of real time give the page 10 ms, so its timers run at about a tenth of the usual
  // pace. A step can fail while the page is changing or closing, which is why its rejection is
  // swallowed.
  const ticking = setInterval(() => void page.clock.runFor(10).catch(() => {}), 100)
  onTestFinished(() => clearInterval(ticking))
  let asked: string[] = []
  page.on('request', (request) => {
    const { pathname } = new URL(request.url())
    // Roadbooks come one after another, and may still be on their way for the page before.
    if (request.method() === 'GET' && /^\/api\/(?!.*roadbook)/.test(pathname)) asked.push(pathname)
  })
  for (const [path, text] of [
    ['/', '近期可报名'],
    ['/trips', '下一段'],
    ['/profile', '报名资料'],
  ] as const) {
    // Leaves the old page before the list is emptied, so that its late requests don't count for
    // the next start.
    await page.goto('about:blank')
    asked = []
    await page.goto(server.url + path)
    await see(page, text)
    await page.waitForLoadState('networkidle')
    // An empty list would have no duplicates either; this makes sure that the start did ask.
    expect(asked.length).toBeGreaterThan(3)
    // Keeps each path that stood earlier in the list already: of a, b, a the last has index 2 but
    // is first found at 0, so it is reported.
    expect(asked.filter((one, index) => asked.indexOf(one) < index)).toEqual([])
  }

  // On a busy machine the start's own question comes when the page has long been there.
  await expect.poll(() => asked).toContain('/api/v1/mobile/events')
  asked = []
  // Each of the two tabs is opened twice, so neither a first visit nor a return may ask for events
  // or feedback.
  for (const tab of ['行程', '我的', '行程', '我的']) await openTab(page, tab)
  await page.waitForLoadState('networkidle')
  expect(asked.filter((path) => /mobile\/(events|feedback)$/.test(path))).toEqual([])
})

test.each([
  ['/stage-tasks', '活动没有加载出来', '主办方'],
  ['/data-sync', '数据全部已同步', '按行程'],
])('a phone that has no events yet when the server is in trouble gets them on %s', async (path, without, known) => {
  const page = await openApp(await newPhone())
  // Refused before the sign-in, so that the phone has no events from an earlier answer to fall
  // back on.
  server.moods.refuse(503, { path: /mobile\/events$/ })
  await beginSignedIn(page, LINYUAN)
  await page.goto(server.url + path)
  await see(page, without)
  // Holds the page to the state without events; otherwise the last wait could pass on text that
  // was there all along.
  expect(await page.getByText(known).count()).toBe(0)
  server.moods.calm()
  await see(page, known)
})

test('pages that met a server in trouble come right by themselves', async () => {
  const page = await openApp(await newPhone())
  await beginSignedIn(page, LINYUAN)
  for (const [path, asked, known] of [
    [`/chat-info?groupId=${DEMO}`, '/chat/groups', /群公告/],
    ['/result-event?eventId=event-yadan', '/results/me', /成绩/],
    ['/my-feedback', '/feedback', /还没有反馈|已收到/],
    ['/explore-history', '/me/journeys', '第一段探索，从这里出发'],
    ['/level', '/mobile/level', '等级之路'],
    ['/tutorials', '/materials', /还有 \d+ 个没看/],
  ] as const) {
    server.moods.refuse(500, { path: asked })
    // Counted before the page opens. Only when the count has grown has the page asked during the
    // trouble; calming the server earlier could let it succeed at the first try.
    const before = server.state.requestsTo(asked).length
    await page.goto(server.url + path)
    await expect.poll(() => server.state.requestsTo(asked).length).toBeGreaterThan(before)
    server.moods.calm()
    await see(page, known)
  }

  server.moods.refuse(500, { path: '/my-tracks' })
  await page.goto(`${server.url}/data-sync`)
  const missing = page.getByText('服务器那边的同步情况没取到')
  await missing.waitFor()
  server.moods.calm()
  // The page isn't loaded again: the message has to go by a later request of its own.
  await missing.waitFor({ state: 'detached' })
})

test('one lost poll moves nothing under the finger', async () => {
  server.state.notices.tell('user-linyuan', { kind: 'results', title: 'SS2 的成绩公布了' })
  const phone = await newPhone()
  await phone.clock.install()
  const page = await openApp(phone)
  await beginSignedIn(page, LINYUAN)
  const MINUTE_MS = 60_000
  // The fourth value is the time between two polls, a minute where none is given.
  for (const [path, asked, shown, everyMs = MINUTE_MS] of [
    ['/messages', '/chat/session', '进行中', 5 * MINUTE_MS],
    ['/notifications', '/mobile/notifications', 'SS2 的成绩公布了'],
    ['/my-feedback', '/mobile/feedback', '计划做'],
    ['/stage-tasks?tab=stages', '/stage-tasks', '开始赛事'],
    [`/chat-info?groupId=${DEMO}`, '/chat/groups/', '群成员'],
  ] as const) {
    await page.goto(server.url + path)
    // The text may also stand in hidden parts of the page, which have no place to measure.
    const target = page.getByText(shown).filter({ visible: true }).first()
    await target.waitFor()
    /** Where it stands after the next poll. */
    async function topAfter(status: number) {
      let answer: Response | null = null
      // Set up before the clock moves, or a quick answer could be missed.
      const poll = page.waitForResponse((one) => one.status() === status && one.url().includes(asked))
      void poll.then((one) => {
        answer = one
      })
      // On a busy machine the page may still have been waiting for its first answer, and count from then on.
      await expect
        .poll(async () => answer ?? (await page.clock.fastForward(everyMs)), { interval: 1000, timeout: 60_000 })
        .toBeTruthy()
      await (await poll).finished()
      // By the time of a later answer the page has read the earlier ones.
      await page.evaluate("fetch('/').then((answer) => answer.text())")
      return (await target.boundingBox())?.y
    }
    const before = await topAfter(200)
    // All GETs are refused, not just the poll that is waited for. The function it gives ends this
    // before the next page is opened.
    const calm = server.moods.refuse(503, { method: 'GET' })
    // The path stands on both sides only so that a failure names its page.
    expect([path, await topAfter(503)]).toEqual([path, before])
    calm()
  }
})

test('where there was nothing yet, a page that can’t ask says so, and not that there is nothing', async () => {
  const page = await openApp(await newPhone())
  await beginSignedIn(page, SUHE)
  for (const [path, nothing] of [
    ['/results-archive', '还没有跑完的赛段'],
    ['/stories', '还没有旅程故事'],
    ['/site-submissions', '还没有投过稿'],
    ['/route-contribute', '还没有投稿'],
    ['/explore-history', '走过 0 条路线 · 0.0 km · 0 次打卡'],
  ] as const) {
    await page.goto(server.url + path)
    await see(page, nothing)
    server.moods.refuse(503, { method: 'GET' })
    // The event makes the page ask anew while all GETs are refused, without a reload that would
    // drop what it shows.
    await page.evaluate("dispatchEvent(new Event('online'))")
    await see(page, /重试|再试一次/)
    expect([path, await page.getByText(nothing).count()]).toEqual([path, 0])
    server.moods.calm()
    // Nobody presses the retry button here; the page has to recover on its own.
    await see(page, nothing)
  }
})

test('"重试" brings everything that the page lacks', async () => {
  const page = await openApp(await newPhone())
  await beginSignedIn(page, SUHE)
  server.state.registrations.add('user-suhe', qilian(), true)
  // Refusals are not asked for again by themselves.
  server.moods.refuse(403, { detail: '维护中', path: /(events|registrations|activities)$/ })
  await page.goto(`${server.url}/trips`)
  await press(page, '跳过')
  await openTab(page, '行程')
  await see(page, '维护中')
  server.moods.calm()
  await press(page, '重试')
  await see(page, '待审核')
  await see(page, '雅丹落日自驾')
})

test('a registration opens while one looks at the event', async () => {
  const page = await openApp(await newPhone())
  await beginSignedIn(page, SUHE)
  // Installed before the page is opened, so that the page's timers are under control from its
  // start.
  await page.clock.install()
  // Ten minutes ahead at the server, the same span by which the phone's clock is moved later.
  qilian().registration.from = Date.now() + TEN_MINUTES_MS
  await page.goto(`${server.url}/event-detail?eventId=event-qilian`)
  await see(page, '未开始')
  // They pass on the phone and at the server.
  qilian().registration.from = Date.now()
  // Only the browser's time jumps. The server runs on real time, so its opening was set to now
  // just before.
  await page.clock.fastForward(TEN_MINUTES_MS)
  await page.getByRole('button', { name: '报名', exact: true }).waitFor()
})

test('an ended session hides nothing that guests may read, and offers the way back in', async () => {
  const page = await openApp(await newPhone())
  await beginSignedIn(page, SUHE)
  // Ends the sessions at the server only. The phone isn't told, and finds out when it next asks.
  await fetch(`${server.url}/dev/tokens`, { method: 'DELETE' })
  await page.goto(`${server.url}/event-detail?eventId=event-qilian`)
  await see(page, '远行探索俱乐部')
  await press(page, '登录 / 注册')
  await page.getByPlaceholder('邮箱或手机号').fill(SUHE)
  await page.getByPlaceholder('密码', { exact: true }).fill(PASSWORD)
  await press(page, '继续')
  await agreeToTerms(page)
  // Shown without another goto: the sign-in has to lead back to the event it was started from.
  await see(page, '报名后由组织方审核')
})
