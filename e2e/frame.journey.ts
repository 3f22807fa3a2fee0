/*
 * Checks what surrounds the app's pages: appearance, permissions, tabs whose code can't be loaded,
 * keys and the size of the desk. A change of appearance shows in the background colour, and a flag
 * on the window tells whether it came with a fresh load. Where nothing may happen, the tests wait
 * a second and then look, since an absence can't be polled for. Some tests hold an answer or cut
 * the network to make a moment last that would otherwise pass too quickly.
 */
import type { BrowserContext, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { beginSignedIn, newDesk, newPhone, openApp, openProfile, openTab, press, server } from './app'

const LIGHT = 'rgb(246, 243, 236)'
const DARK = 'rgb(11, 11, 11)'

/** The colour behind everything, which the page has before the app has arrived. */
const background = (page: Page) => page.evaluate(() => getComputedStyle(document.documentElement).backgroundColor)

/** Tells whether the page has been loaded afresh since. */
async function markLoad(page: Page): Promise<() => Promise<boolean>> {
  // A load replaces the window and the flag with it, so the returned check turns from false to
  // true. It has to be set before the step that may load the page, and counts from the last call.
  await page.evaluate('window.loadedBefore = true')
  return () => page.evaluate('!window.loadedBefore')
}

/**
 * Signing in comes first, and the wait for the event's name makes sure that the page is ready for
 * a recording.
 */
async function openCapture(phone: BrowserContext): Promise<Page> {
  const page = await openApp(phone)
  await beginSignedIn(page)
  await page.goto(`${server.url}/capture`)
  await page.getByText('雅丹魔鬼城穿越体验赛').first().waitFor()
  return page
}

test('the appearance is chosen, kept, and follows the phone again, but never during a recording', async () => {
  const phone = await newPhone()
  await phone.grantPermissions(['geolocation'])
  await phone.setGeolocation({ latitude: 40.5, longitude: 94.4, accuracy: 5 })
  const page = await openCapture(phone)

  const choose = async (name: string) => {
    await page.goto(`${server.url}/appearance`)
    await page.getByRole('radio', { name }).click()
    // Set after the visit to the page, which is itself a load and would have wiped the flag.
    const reloaded = await markLoad(page)
    await press(page, '换')
    await expect.poll(reloaded).toBe(true)
    await page.getByRole('radio', { name, checked: true }).waitFor()
  }
  await choose('深色')
  expect(await background(page)).toBe(DARK)
  await choose('跟随系统')
  expect(await background(page)).toBe(LIGHT)

  await page.emulateMedia({ colorScheme: 'dark' })
  await expect.poll(() => background(page)).toBe(DARK)

  await page.goto(`${server.url}/capture`)
  await press(page, '开始轨迹')
  // The recording must really be running before the light changes, or the reload would be allowed.
  await expect.poll(() => server.state.tracks.list()[0]?.points.length ?? 0).toBeGreaterThan(0)
  const reloaded = await markLoad(page)
  await page.emulateMedia({ colorScheme: 'light' })
  await page.waitForTimeout(1000)
  expect(await reloaded()).toBe(false)

  await press(page, '停止轨迹')
  await page.getByRole('button', { name: '开始轨迹' }).waitFor()
  // The phone already turned light during the recording, so it has to go dark before light can be
  // a change again.
  await page.emulateMedia({ colorScheme: 'dark' })
  // The page hears of a change with its next frame, of two in one frame not at all.
  await page.evaluate('new Promise((painted) => requestAnimationFrame(() => requestAnimationFrame(painted)))')
  await page.emulateMedia({ colorScheme: 'light' })
  await expect.poll(() => background(page)).toBe(LIGHT)
})

test('nightfall takes nothing from who fills in a form: the app gets dark when they come back to the tabs', async () => {
  const page = await openApp(await newPhone())
  await beginSignedIn(page)
  await press(page, '报名资料')
  const field = page.getByRole('textbox').first()
  await field.fill('天黑了还在填')
  const reloaded = await markLoad(page)
  await page.emulateMedia({ colorScheme: 'dark' })
  await page.waitForTimeout(1000)
  // Both values are compared together, so a failure shows whether the page was loaded, the words
  // were lost, or both.
  expect([await reloaded(), await field.inputValue()]).toEqual([false, '天黑了还在填'])

  await press(page, '返回')
  // The change was only put off: leaving the form is enough to bring it, without another signal
  // from the phone.
  await expect.poll(() => background(page)).toBe(DARK)
})

test('nightfall in the moment in which the sign-in is renewed costs nobody their sign-in', async () => {
  const page = await openApp(await newPhone())
  await beginSignedIn(page)
  // Only the renewing token stays valid, so the next request has to go through a renewal.
  server.state.accounts.revokeTokens({ keepRefresh: true })
  // The server takes a token for renewing once, and has taken it when its answer leaves.
  const renewal = server.moods.hold({ path: '/auth/refresh' })
  // The event makes the app believe that the network has returned, which sets off the renewal at a
  // known moment.
  await page.evaluate("window.dispatchEvent(new Event('online'))")
  await renewal.arrived
  const reloaded = await markLoad(page)
  await page.emulateMedia({ colorScheme: 'dark' })
  await page.waitForTimeout(1000)
  // Read before the answer is let go, because afterwards a reload is expected and the flag would
  // no longer tell the two apart.
  const wasCutOff = await reloaded()
  renewal.letGo()
  await expect.poll(() => background(page)).toBe(DARK)

  await expect.poll(() => server.state.requestsTo('/users/me').at(-1)?.status).toBe(200)
  await page.getByText('报名资料').waitFor()
  expect([wasCutOff, await page.getByText('登录已过期').count()]).toEqual([false, 0])
})

test('a refused permission is explained before it is asked for again, two days later', async () => {
  const phone = await newPhone()
  // Like a phone, and unlike a browser, the system would ask again after a refusal.
  await phone.addInitScript(() => {
    // The answer is the same before and after a refusal, so the app can't learn of the refusal
    // from here. The empty listener lets callers subscribe without an error.
    navigator.permissions.query = async () =>
      ({ state: 'prompt', addEventListener() {} }) as unknown as PermissionStatus
  })
  const page = await openCapture(phone)
  const explained = page.getByText('需要使用你的位置')

  // Declining the explanation asks the system nothing, so the next press explains again. Only the
  // agreement after it leads to the system's refusal.
  await press(page, '开始轨迹')
  await press(page, '暂不')
  await press(page, '开始轨迹')
  await press(page, '好的，去授权')
  await page.getByText('前台定位权限被拒绝。').waitFor()

  await press(page, '开始轨迹')
  await page.getByText('位置权限已关闭').waitFor()
  await press(page, '取消')
  // Right after a refusal the app points to the closed permission and doesn't explain again.
  expect(await explained.count()).toBe(0)

  // 48 times 3,600,000 ms are two days. Only the date is fixed, and timers run on.
  await page.clock.setFixedTime(Date.now() + 48 * 3600_000)
  await press(page, '开始轨迹')
  await explained.waitFor()
})

test('a tab whose code is out of reach says so, leaves the others alone, and comes when the network does', async () => {
  const phone = await newPhone({ dark: true })
  const page = await openApp(phone)
  await press(page, '同意')
  // The network goes after the app has opened but before the tab is first visited, so the code of
  // that tab still has to be fetched.
  await phone.setOffline(true)
  await openTab(page, '行程')
  await page.getByText('页面没有加载出来').waitFor()
  await press(page, '再试一次')
  await page.getByText('还是没有连上').waitFor()
  await press(page, '知道了')
  await press(page, '回到首页')
  await page.getByRole('searchbox', { name: '搜活动、路线、地点' }).waitFor()

  await phone.setOffline(false)
  await openTab(page, '行程')
  await press(page, '再试一次')
  await page.getByText('登录后，你可以').waitFor()
})

test('the page has the right background before the app arrives, and says so when it never does', async () => {
  for (const [dark, colour] of [
    [false, LIGHT],
    [true, DARK],
  ] as const) {
    const phone = await newPhone({ dark })
    // Without scripts only the page's own markup and styles can give the colour and the message.
    await phone.route('**/*.js', (route) => route.abort())
    const page = await openApp(phone)
    await page.getByText('没有加载出来，请检查网络后刷新页面。').waitFor()
    expect(await background(page)).toBe(colour)
  }
})

test('the space bar ticks and chooses, once for each press', async () => {
  const page = await openProfile()
  const tick = page.getByRole('checkbox')
  // Handling one press twice would put the tick back where it was, so both directions have to
  // change.
  for (const isChecked of [true, false]) {
    await tick.press('Space')
    await expect.poll(() => tick.isChecked()).toBe(isChecked)
  }
  await openTab(page, '发现')
  const choice = page.getByRole('radio', { name: '敦煌' })
  await choice.press('Space')
  await expect.poll(() => choice.isChecked()).toBe(true)
})

test('the desk fits its window, whatever its panels hold', async () => {
  const page = await openApp(await newDesk(), '/desk')
  await page.getByText('换手机开群聊').waitFor()
  // The scroll height is never less than the window's height, and equals it only when nothing
  // reaches beyond the lower edge.
  expect(await page.evaluate(() => document.documentElement.scrollHeight)).toBe(page.viewportSize()?.height)
})
