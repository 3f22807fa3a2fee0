/*
 * Puts a table of forms through the same three mishaps: a change to dark, a session that ends on
 * sending, and a slow answer during which somebody types on. Each entry says how its form is
 * reached, left, filled and sent, and the shared test combines these with the server's state to
 * see what arrived. The remaining tests cover what the table can't express: the sign-in itself, an
 * unsent chat message, and a file whose upload outlasts its form. The server gets a released
 * result and a finished story before each test, which the story forms rely on.
 */
import type { Locator, Page } from 'playwright-core'
import { beforeEach, expect, test } from 'vitest'
import { agreeToTerms, openProfile, openSettings, openTab, PASSWORD, press, server } from './app'
import { fill, signedIn, text } from './lostAnswers'

// What somebody has typed stays theirs. The same things befall each form.

const LINYUAN = '13800000001'
const SUHE = '13800000002'
/**
 * Unencoded, the # would begin the fragment and cut the group's id out of the query.
 */
const GROUP = encodeURIComponent('@TGS#event-yadan')

/**
 * One row of the table. The shared test calls open up to three times and choose twice, so both
 * have to work when repeated.
 */
interface Form {
  name: string
  user: string
  /** Where the app is opened, if the form isn't on the profile tab. */
  path?: string
  /** From there to the form. */
  open: (page: Page) => Promise<unknown>
  /**
   * Must lead back to a place from which open works again.
   */
  leave: (page: Page) => Promise<unknown>
  /** What is typed into. */
  field: string
  words: string
  /** What it needs besides. */
  choose?: (page: Page) => Promise<unknown>
  send: string
  /**
   * Used both to hold the answer and to find the request afterwards. A pattern stands for a path
   * with a changing part, and is then looked up as /stories.
   */
  request: { method: 'POST' | 'PUT'; path: string | RegExp }
  /** It is there again after it was left. */
  isKept?: true
  /** A sheet over the page that one comes back to after signing in. */
  opensByHand?: true
}

/** Beside a sheet. */
const beside = (page: Page) =>
  page.getByRole('button', { name: '关闭', exact: true }).click({ position: { x: 100, y: 10 } })
const goBack = (page: Page) => press(page, '返回')

const FORMS: Form[] = [
  {
    name: 'nickname and signature',
    user: SUHE,
    open: (page) => press(page, '编辑'),
    leave: goBack,
    field: '签名',
    words: '一边开车一边看星星',
    send: '保存',
    request: { method: 'PUT', path: '/profile' },
  },
  {
    name: 'the registration profile',
    user: SUHE,
    open: (page) => press(page, '报名资料'),
    leave: goBack,
    field: '紧急联系人电话',
    words: '13900002222',
    send: '保存',
    request: { method: 'PUT', path: '/registration-profile' },
  },
  {
    name: 'a registration',
    user: LINYUAN,
    path: '/event-detail?eventId=event-kumtag',
    open: (page) => press(page, '报名'),
    leave: (page) => press(page, '关闭'),
    field: '联系人电话',
    words: '13900002222',
    choose: async (page) => {
      const consent = page.getByRole('checkbox', { name: /仅用于为我办理本次活动的保险/ })
      // The consent may still be ticked from an earlier round, and a second click would take it
      // away.
      if (!(await consent.isChecked())) await consent.click()
    },
    send: '提交报名',
    request: { method: 'POST', path: '/registration' },
    opensByHand: true,
    isKept: true,
  },
  {
    name: 'a report',
    user: SUHE,
    path: `/chat-info?groupId=${GROUP}`,
    open: (page) => page.getByText('举报这个群').first().click(),
    leave: beside,
    field: '补充说明',
    words: '一直发广告',
    choose: (page) => page.getByRole('radio', { name: '广告、引流' }).click(),
    send: '提交举报',
    request: { method: 'POST', path: '/reports' },
    opensByHand: true,
  },
  {
    name: 'the order of a story',
    user: LINYUAN,
    path: '/story-compose?eventId=event-yadan&stageId=stage-yadan-1',
    // The form is the page itself, so there is nothing to open or leave. What is tested is whether
    // the words outlast the change to dark.
    open: async () => {},
    leave: async () => {},
    field: '特别要求',
    words: '结尾感谢老爸',
    send: '开始写',
    request: { method: 'POST', path: /\/stories$/ },
    isKept: true,
  },
  {
    name: 'a story for the website',
    user: LINYUAN,
    path: '/story-submit?id=story-1',
    open: async () => {},
    leave: async () => {},
    field: '署名',
    words: '山路老张',
    choose: async (page) => {
      if (!(await page.getByRole('checkbox').isChecked())) await page.getByRole('checkbox').click()
    },
    send: '提交投稿',
    request: { method: 'POST', path: '/site-submission' },
    isKept: true,
  },
  {
    name: 'feedback',
    user: SUHE,
    open: (page) => page.getByRole('button', { name: /^反馈问题/ }).click(),
    leave: beside,
    field: '描述',
    words: '希望成绩页能按车型筛选一下。',
    choose: (page) => press(page, '新功能'),
    send: '提交',
    request: { method: 'POST', path: '/feedback' },
    isKept: true,
  },
]

beforeEach(() => {
  // The order of a story is placed for this stage, whose result therefore has to be final.
  server.state.results.release('stage-yadan-1', 'final')
  const told = { stageId: null, journeyId: null, socialCopy: '', photos: [] }
  const named = {
    eventName: '雅丹魔鬼城穿越体验赛',
    scopeLabel: '全程',
    style: '纪实',
    length: '中',
    title: '雅丹一日',
  }
  // The story belongs to the user who submits it to the website in the table above.
  const story = { ...told, ...named, userId: 'user-linyuan', eventId: 'event-yadan', clientRequestId: 'r', blocks: [] }
  server.state.stories.writingMs = 0
  server.state.stories.add(story)
})

/** The words as the server got them, in whatever field. */
const arrived = ({ request: { method, path } }: Form) =>
  server.state
    .requestsTo(typeof path === 'string' ? path : '/stories')
    .filter((one) => one.method === method && (one.status ?? 500) < 300)
    .map(({ body }) => JSON.stringify(body))

/**
 * Signs in again from wherever a refused request has left the page. It ends with the press on the
 * last button and doesn't wait for the form, which the caller has to do.
 */
async function signInAgain(page: Page, user: string) {
  const told = page.getByRole('button', { name: '知道了' })
  const again = page
    .getByRole('button', { name: /^(重新登录|登录后提交)$/ })
    .filter({ visible: true })
    .first()
  // Some forms first show a notice to dismiss, others offer the sign-in at once. Waiting for
  // either keeps the check below from looking too early.
  await told.or(again).first().waitFor()
  if (await told.isVisible()) await told.click()
  await again.click()
  await page.getByPlaceholder('邮箱或手机号').fill(user)
  await page.getByPlaceholder('密码', { exact: true }).fill(PASSWORD)
  // The page may hold other checkboxes, so the last visible one is taken as the agreement, and
  // clicked only if it isn't ticked yet.
  const agreement = page.getByRole('checkbox').filter({ visible: true }).last()
  if (!(await agreement.isChecked())) await agreement.click()
  await press(page, '继续')
}

test.each(FORMS)('$name', async (form) => {
  const { user, path, field, words, open, leave, choose = async () => {}, send, request, isKept, opensByHand } = form
  const page = await signedIn(user)
  if (path) await page.goto(server.url + path)
  const typed: Locator = page.getByRole('textbox', { name: field, exact: true })
  await open(page)
  // Fields may be filled in from the account, so the value to return to is read and not assumed to
  // be empty.
  const before = await typed.inputValue()
  await fill(page, field, words)

  // Night falls, and the form is left and opened again.
  await page.emulateMedia({ colorScheme: 'dark' })
  await typed.blur()
  await leave(page)
  await page.waitForTimeout(1000)
  await open(page)
  // A form that isn't kept has to show its first value again, not the words that were given up.
  await expect.poll(() => typed.inputValue()).toBe(isKept ? words : before)

  // The session has ended.
  await fill(page, field, words)
  await choose(page)
  // The page isn't told, so sending is what finds the session ended.
  server.state.accounts.revokeTokens()
  await press(page, send)
  await signInAgain(page, user)
  if (opensByHand) await open(page)
  await expect.poll(() => typed.inputValue()).toBe(words)

  // The answer is slow, and somebody types on.
  await choose(page)
  // The hold must be in place before the press, or the answer could be back before anybody types.
  const answer = server.moods.hold(request)
  await press(page, send)
  await answer.arrived
  await typed.focus()
  await page.keyboard.type('9')
  // The field takes no typing while its words are on their way, so the 9 must not appear in it.
  expect(await typed.inputValue()).toBe(words)
  answer.letGo()
  // A request without an answer counts as status 500 and is passed over, so the words are found
  // only after the held answer has gone out with success.
  await expect.poll(() => arrived(form).at(-1)).toContain(words)
})

const night = async (page: Page) => {
  await page.emulateMedia({ colorScheme: 'dark' })
  await page.waitForTimeout(1000)
}

test('who signs in at nightfall keeps the number and the code, and comes back to where they were', async () => {
  const page = await openProfile()
  await page.goto(`${server.url}/event-detail?eventId=event-kumtag`)
  await press(page, '登录 / 注册')
  await page.getByText('忘记密码？用手机验证码登录').click()
  await night(page)
  await page.getByPlaceholder('手机号').fill(LINYUAN)
  await page.getByPlaceholder('验证码').fill('123456')
  await page.emulateMedia({ colorScheme: 'light' })
  // The page is dark already, so it has to turn light first. Asking for dark twice would be no
  // change.
  await night(page)
  expect(await page.getByPlaceholder('验证码').inputValue()).toBe('123456')
  await press(page, '获取验证码')
  await agreeToTerms(page)
  await page.getByText(/^验证码已发送/).waitFor()
  await page.getByPlaceholder('验证码').fill(String(server.state.accounts.codeFor(LINYUAN)))
  await press(page, '继续')
  // The sign-in was begun on the event's page, and has to end there and not on a tab.
  await page.waitForURL('**/event-detail?*')
})

test('a message that was begun outlasts the night; who changes the appearance by hand hears what it costs', async () => {
  const page = await signedIn(LINYUAN)
  await openTab(page, '消息')
  const group = page.getByRole('button', { name: /^雅丹魔鬼城穿越体验赛/ })
  await group.click()
  await page.getByPlaceholder('说点什么…').fill('我停在三号')
  await press(page, '返回')
  await night(page)
  await group.click()
  // The draft is read after a nightfall that came while the chat was closed, so it can't have
  // survived merely in an open field.
  expect(await page.getByPlaceholder('说点什么…').inputValue()).toBe('我停在三号')

  await press(page, '返回')
  await openTab(page, '我的')
  await openSettings(page)
  await page.getByRole('button', { name: /^外观/ }).click()
  await page.getByRole('radio', { name: '深色' }).click()
  // The draft from above is still unsent, and the warning has to name it before the appearance
  // changes.
  await text(page, /会丢掉的：没发出的群消息。$/)
})

test('a route file that takes its time is in the draft that was opened again meanwhile', async () => {
  const page = await signedIn(SUHE)
  await page.goto(`${server.url}/route-contribute`)
  await press(page, '贡献一条路线')
  await page.getByRole('radio', { name: /导入路线/ }).click()
  const answer = server.moods.hold({ method: 'POST', path: '/route-submission-files' })
  // Waiting for the chooser has to begin before the press, because the event isn't repeated for a
  // late listener.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, '选择文件')])
  await chooser.setFiles({ name: '城墙.GPX', mimeType: 'application/gpx+xml', buffer: Buffer.from('<gpx/>') })
  await answer.arrived
  await press(page, '存草稿')
  await press(page, '贡献一条路线')
  // The answer belongs to an upload begun in the form before it was saved and reopened, and its
  // file has to turn up in the form that is open now.
  answer.letGo()
  await text(page, /^城墙\.GPX/)
})
