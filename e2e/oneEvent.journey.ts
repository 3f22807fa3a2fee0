import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import type { BrowserContext, FrameLocator, Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { boxesOf } from '../dev-server/events/roadbooks'
import { beginSignedIn, crash, launchDesk, newDesk, newPhone, openApp, openTab, press, server } from './app'
import { keptUntil } from './appFiles'
import { type Fix, missingFixes, only } from './drive'
import { carAt, isShown, passedNumbers, waypointNumbers } from './ride'
import { finishTrip, goTo, passCard, setOff, shutter } from './trip'

// One event with the three people who make it: an organiser at the desk, a driver, and a navigator on a phone of her
// own. Everybody finds their way by what is on the screen.

const EVENT = '雅丹魔鬼城穿越体验赛'
const STAGE = 'stage-yadan-3'
const STAGE_NAME = '沙梁到城堡岩'
const DRIVER = { id: 'user-linyuan', phone: '13800000001' }
const NAVIGATOR = { id: 'user-suhe', phone: '13800000002' }

/** The stage is the second half of the way that the desk's car drives. */
const START_M = boxesOf('event-yadan', 'stage-yadan-1')[20]?.metres ?? 0

type Screen = Page | FrameLocator

/** The button of the page in front; those below it keep theirs. */
const back = (screen: Screen) => screen.getByRole('button', { name: /^返回/ }).locator('visible=true').last().click()

async function openOrganiser(): Promise<Page> {
  const desk = await (await newDesk()).newPage()
  await desk.goto(`${server.url}/desk`)
  await desk.getByText('演示活动要报名和审核').click()
  await expect.poll(() => server.state.events.isLetInByHand).toBe(true)
  return desk
}

interface Car {
  context: BrowserContext
  page: Page
  app: FrameLocator
}

/** The driver's phone, in a car that drives by a clock of its own. `delivered` holds every fix, also after a crash. */
async function openCar(storage: string, delivered: Fix[], time?: number): Promise<Car> {
  const context = await launchDesk(storage)
  await context.clock.install(time === undefined ? undefined : { time })
  const page = context.pages()[0] ?? (await context.newPage())
  await page.exposeFunction('noted', (fix: Fix) => delivered.push(fix))
  await page.goto(`${server.url}/desk`)
  await page.waitForFunction('window.ranvikDesk')
  await page.evaluate('ranvikDesk.watch((fix) => noted(fix)), ranvikDesk.setRate(2), ranvikDesk.setPace(3)')
  return { context, page, app: page.frameLocator('#app') }
}

async function driveUntil({ page }: Car, done: () => Promise<boolean>): Promise<void> {
  for (let step = 0; step < 300; step += 1) {
    if (await done()) return
    // A fix each time; to run every timer and every frame in between takes ten times as long.
    for (let fix = 0; fix < 4; fix += 1) await page.clock.fastForward(500)
  }
  throw new Error('The drive did not come so far.')
}

const driveTo = (car: Car, metres: number) => driveUntil(car, async () => (await carAt(car.page)) >= metres)

async function signUpWithNavigator(app: FrameLocator): Promise<void> {
  await openTab(app, '发现')
  await app
    .getByRole('button', { name: new RegExp(EVENT) })
    .first()
    .click()
  await press(app, '报名')
  await app.getByText('已带入').first().waitFor()
  await app.getByLabel('领航员', { exact: true }).fill('苏禾')
  await app.getByLabel('领航员手机号（选填）').fill(NAVIGATOR.phone)
  await app.getByRole('checkbox', { name: /仅用于为我办理本次活动的保险/ }).click()
  await press(app, '提交报名')
  await app.getByText('报名已提交').waitFor()
  await press(app, '知道了')
  await app.getByText('已报名 · 等待审核').waitFor()
}

/** A notice tells her, the trips tab asks her, and then she waits for the organiser like the driver. */
async function acceptInvitation(phone: Page): Promise<void> {
  await openTab(phone, '消息')
  await phone.getByText('林远请你做领航员').waitFor()
  await openTab(phone, '行程')
  await press(phone, '跳过')
  await openTab(phone, '行程')
  await press(phone, '确认，我是这台车的领航员')
  await phone.getByRole('button', { name: new RegExp(`${EVENT}.*等组织方审核`) }).waitFor()
}

async function approve(desk: Page): Promise<void> {
  await desk.getByText(`林远、苏禾 · ${EVENT}`).waitFor()
  await press(desk, '通过')
  await desk.getByText('没有等待审核的报名。').waitFor()
}

async function downloadRoadbook(screen: Screen): Promise<void> {
  await screen.getByRole('heading', { name: STAGE_NAME }).waitFor()
  await screen.getByRole('button', { name: '下载路书' }).nth(2).click()
  await screen.getByText('V1 · 共 22 个节点').waitFor()
  await back(screen)
}

/** The navigator comes to the stages by the notice of the approval, and from there to the group. */
async function followNotice(phone: Page): Promise<void> {
  await openTab(phone, '消息')
  await phone.getByTestId('notice-entry').click()
  await phone.getByTestId('notice-registration_result').click()
  await press(phone, '查看行程')
  await downloadRoadbook(phone)
  for (const page of ['stage-tasks', 'event-detail', 'notifications']) {
    await phone.waitForURL(new RegExp(page))
    await back(phone)
  }
  await phone.getByRole('button', { name: new RegExp(`^${EVENT}`) }).click()
}

const see = (screen: Screen, text: string) => screen.getByText(text, { exact: true }).waitFor()

async function say(screen: Screen, text: string): Promise<void> {
  await screen.getByPlaceholder('说点什么…').fill(text)
  await press(screen, '发送')
}

/** The car rolls over the line while its start window is open, and the roadbook opens by itself. */
async function startInWindow(car: Car): Promise<void> {
  const { app, page } = car
  await page.evaluate(`ranvikDesk.place(${START_M - 300})`)
  await app.getByRole('button', { name: '开始赛事', exact: true }).nth(2).click()
  await press(app, '直接开始')
  await press(app, '开始检查')
  await press(app, '好的，去授权')
  await app.getByText('检查通过，可以发车').waitFor()
  await app.getByText(/^发车窗口 \d/).waitFor()
  await page.evaluate('ranvikDesk.start()')
  await driveUntil(car, () => app.getByLabel('大里程').isVisible())
}

/**
 * Half of the stage without network, and in its middle the browser is gone from one moment to the next. What was driven
 * between the two times may be lost.
 */
async function driveThroughDeadZone(car: Car, desk: Page, reopen: () => Promise<Car>) {
  await driveTo(car, START_M + 1500)
  await desk.getByText('断网', { exact: true }).click()
  await driveTo(car, START_M + 5000)
  const keptFor = (await car.page.evaluate('Date.now()')) as number
  await driveUntil(car, async () => (await keptUntil(car.page)) >= keptFor)
  const metres = await carAt(car.page)
  await crash(car.context)

  const next = await reopen()
  const reopenedAt = (await next.page.evaluate('Date.now()')) as number
  await next.page.evaluate(`ranvikDesk.place(${metres + 150})`)
  await next.app.getByText('已恢复赛段，继续采集').waitFor()
  await next.page.evaluate('ranvikDesk.start()')
  await driveTo(next, START_M + 7000)
  await desk.getByText('正常', { exact: true }).click()
  await driveUntil(next, () => isShown(next.app, '已到终点区'))
  return { car: next, gap: [keptFor, reopenedAt] as const }
}

async function finishStage({ app, page }: Car): Promise<void> {
  await press(app, '结束赛段')
  await app.getByText('已验证航点').waitFor()
  await app.getByRole('button', { name: '结束赛段', exact: true }).last().click()
  await app.getByText('正在结束本赛段…').waitFor()
  await page.clock.runFor(12_000)
  await app.getByText(`SS3 ${STAGE_NAME} 已完成`).waitFor()
  await app.getByText('✓ 已全部上传').waitFor()
}

async function penaliseAndPublish(desk: Page): Promise<void> {
  await desk.getByRole('combobox', { name: '哪个赛段' }).selectOption(STAGE)
  await desk.getByRole('combobox', { name: '哪台车' }).selectOption(DRIVER.id)
  await press(desk, '加罚 1 分钟')
  await desk.getByText('最终', { exact: true }).click()
  await expect.poll(() => server.state.results.list()[2]?.release).toBe('final')
}

/** On the trips tab stands the last stage's result, which leads to all of it. Gives the time that counts. */
async function lookUpResult(screen: Screen): Promise<string | null> {
  await openTab(screen, '行程')
  await screen.getByRole('button', { name: new RegExp(`SS3 ${STAGE_NAME} 成绩`) }).click()
  await screen.getByText('发车区内未按指挥停车').waitFor()
  await screen.getByText('+1:00.000').first().waitFor()
  return screen
    .getByText(/^\d:\d\d:\d\d\.\d{3}$/)
    .first()
    .textContent()
}

async function shareAndTell({ app, page }: Car): Promise<void> {
  await press(app, '生成成绩分享图')
  await app.getByRole('img', { name: '成绩分享图' }).waitFor()
  const [picture] = await Promise.all([page.waitForEvent('download'), press(app, '保存到相册')])
  expect(picture.suggestedFilename()).toMatch(/\.png$/)
  await back(app)
  await press(app, '旅程故事')
  await press(app, '写一篇旅程故事')
  await app.getByRole('radio', { name: `SS3 ${STAGE_NAME}`, checked: true }).waitFor()
  await press(app, '开始写')
  await app.getByText(`${STAGE_NAME}，一路向前`).waitFor()
}

/** Three places, a photo and a question: as much as it takes to have gone all of the route. */
async function exploreOnTheWayHome(phone: Page): Promise<void> {
  const context = phone.context()
  const seeStamps = async (count: number) => {
    await phone
      .getByText(new RegExp(`^已打 ${count} / 5`))
      .first()
      .waitFor()
    await passCard(phone)
  }
  await goTo(context, '雅丹营地')
  await back(phone)
  await phone.getByRole('button', { name: /^雅丹落日自驾/ }).click()
  await phone.getByRole('button', { name: /^魔鬼城日落线/ }).click()
  await press(phone, '出发')
  await setOff(phone)
  await goTo(context, '金狮迎宾', 5)
  await press(phone, '拍照并打卡')
  await shutter(phone).waitFor()
  // A browser tells a place once, and on a busy machine it is old by now.
  await goTo(context, '金狮迎宾', 4)
  await shutter(phone).click()
  await seeStamps(1)
  await goTo(context, '舰队出海', -4)
  await press(phone, '打卡')
  await phone.getByPlaceholder('写下你的回答').fill('七艘')
  await press(phone, '提交')
  await seeStamps(2)
  await goTo(context, '落日终点', 3)
  await press(phone, '打卡')
  await seeStamps(3)
  await finishTrip(phone)
  await phone.getByText('魔鬼城日落线 · 完成 ✓').waitFor()
  await expect.poll(() => server.state.journeys.list()[0]?.media.size).toBe(1)
}

/** Everything is there, once. */
function expectAllOnServer(delivered: Fix[], [keptFor, reopenedAt]: readonly [number, number]): void {
  const { state } = server
  expect(state.events.get('event-yadan')?.members).toEqual([DRIVER.id, NAVIGATOR.id])
  expect(state.registrations.driverOf('event-yadan', NAVIGATOR.id)).toBe(DRIVER.id)
  expect(state.registrations.list()).toEqual([])

  const track = only(state.tracks.list())
  expect(track).toMatchObject({ userId: DRIVER.id, stageId: STAGE, finished: true })
  expect(track.prechecks.length).toBeGreaterThan(0)
  expect(passedNumbers()).toEqual(waypointNumbers(STAGE))
  // Numbers leap after a crash, so that none is given twice.
  const times = track.points.map((point) => point.device_time)
  expect(track.conflicts).toEqual([])
  expect(times).toEqual([...new Set(times)].sort((a, b) => a - b))
  const resumedAt = times.find((time) => time > reopenedAt) ?? 0
  const lost = missingFixes(track, delivered, times.at(-1) ?? 0)
  expect(lost.filter(({ timestamp }) => timestamp <= keptFor || timestamp > resumedAt)).toEqual([])

  const [story, ...otherStories] = state.stories.list()
  expect(otherStories).toEqual([])
  expect(story).toMatchObject({ userId: DRIVER.id, stageId: STAGE, failure: null })

  const [trip, ...otherTrips] = state.journeys.list()
  expect(otherTrips).toEqual([])
  expect(trip).toMatchObject({ userId: NAVIGATOR.id, finish: { early: false } })
  expect([trip?.checkins.size, trip?.tasks.size]).toEqual([3, 2])
}

test('one event for three people, from the first look to the story and the way home', async () => {
  const storage = await mkdtemp(`${tmpdir()}/ranvik-phone-`)
  const delivered: Fix[] = []
  onTestFinished(() => rm(storage, { recursive: true, force: true }))
  server.state.stories.writingMs = 1500
  const desk = await openOrganiser()
  let car = await openCar(storage, delivered)
  const { app } = car
  await beginSignedIn(app, DRIVER.phone)
  await signUpWithNavigator(app)

  const phone = await newPhone()
  await phone.grantPermissions(['geolocation', 'camera'])
  const navigator = await openApp(phone)
  await beginSignedIn(navigator, NAVIGATOR.phone)
  await acceptInvitation(navigator)
  await approve(desk)

  await Promise.all([
    followNotice(navigator),
    (async () => {
      await back(app)
      await openTab(app, '行程')
      await app.getByText('魔鬼城环线').waitFor()
      await press(app, '我的赛段')
      await downloadRoadbook(app)
      await back(app)
      await press(app, '活动群')
      await say(app, '路书下好了，东门见')
    })(),
  ])
  await see(navigator, '路书下好了，东门见')
  await say(navigator, '第 13 格那段洼地我来报')
  await see(app, '第 13 格那段洼地我来报')

  await back(app)
  await press(app, '我的赛段')

  await startInWindow(car)
  const drive = await driveThroughDeadZone(car, desk, () =>
    openCar(storage, delivered, (delivered.at(-1)?.timestamp ?? 0) + 10_000),
  )
  car = drive.car
  await finishStage(car)
  await penaliseAndPublish(desk)
  // What the phone has asked for within the last second isn't asked for again, and nobody is that quick.
  await car.page.waitForTimeout(1000)

  await press(car.app, '返回赛段列表')
  await back(car.app)
  await back(navigator)
  const times = await Promise.all([lookUpResult(car.app), lookUpResult(navigator)])
  expect(times[0]).toBe(times[1])
  await Promise.all([shareAndTell(car), exploreOnTheWayHome(navigator)])
  expectAllOnServer(delivered, drive.gap)
})
