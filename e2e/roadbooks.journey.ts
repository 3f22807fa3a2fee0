/*
 * Checks that a roadbook and its pictures can be read from the phone without network, survive a
 * correction, and stay with the user who downloaded them. The tests first let the server refuse or
 * drop chosen requests, then download, and then cut the phone off or sign in as another user.
 * restart closes the page but keeps its context, so whatever appears afterwards was stored.
 * drawnPictures counts pictures that really show something, not just their places on the page.
 */
import type { BrowserContext, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { beginSignedIn, newPhone, openApp, openTab, press, server, signIn, signOut } from './app'

const LINYUAN = '13800000001'
const SUHE = '13800000002'

/** No network at all, except that the app's own code is there, as it is on a phone. Gives the way back. */
async function goOffline(phone: BrowserContext): Promise<() => Promise<void>> {
  // Paths under /api/ and /media/ count as data and stay cut off; others, such as /events, are
  // still delivered.
  const isCode = ({ pathname }: URL) => !/^\/(api|media)\//.test(pathname)
  await phone.route(isCode, async (route) => {
    const response = await route.fetch().catch(() => null)
    // A page that closes, and the network when it returns, take over what is still on its way.
    if (response) await route.fulfill({ response }).catch(() => {})
  })
  await phone.setOffline(true)
  const reachable = server.moods.unreachable()
  return async () => {
    // The server's outage and the browser's are separate, so both must be lifted. unroute needs
    // the same isCode function that route was given, or the handler would stay.
    reachable()
    await phone.setOffline(false)
    await phone.unroute(isCode)
  }
}

/** A new start of the app, which finds only what is stored. */
async function restart(page: Page): Promise<Page> {
  // The context is taken before the page closes. It holds the storage, so the new page finds what
  // the old one left.
  const phone = page.context()
  await page.close()
  return openApp(phone, '/events')
}

const event = (page: Page, name: RegExp) => page.getByRole('radio', { name })

async function openRoadbook(page: Page, name: RegExp) {
  await page.goto(`${server.url}/events`)
  await event(page, name).click()
  await page.getByText('当前路书', { exact: true }).waitFor()
}

async function scrollDown(page: Page) {
  await page.mouse.move(200, 400)
  await page.mouse.wheel(0, 2000)
}

/** How many pictures of the shown boxes have something to see. */
const drawnPictures = (page: Page) =>
  page.getByRole('img', { name: /^(路线图|备注图)$/ }).evaluateAll(
    (pictures) =>
      pictures.filter((picture) => {
        // A picture is either an image file or a drawing. complete is also true for an image that
        // failed to load, so its natural width must be above 0 too.
        const bitmap = picture.querySelector('img')
        return bitmap ? bitmap.complete && bitmap.naturalWidth > 0 : !!picture.querySelector('svg path')
      }).length,
  )

/** Those of the demo event's first six boxes: two of them have no picture for their notes. */
const SHOWN_PICTURES = 10

async function newDriver(phoneNumber: string): Promise<Page> {
  const page = await openApp(await newPhone())
  await beginSignedIn(page, phoneNumber)
  return page
}

test('a roadbook that was downloaded tonight is read tomorrow without network, pictures included', async () => {
  const notYet = server.moods.refuse(503, { path: '/roadbook/current' })
  let page = await newDriver(LINYUAN)
  await openRoadbook(page, /雅丹/)
  await page.getByText('这场赛事还没有下载路书').waitFor()
  notYet()
  const withPictures = server.moods.unreachable({ path: '/media/roadbooks/' })
  await press(page, '下载当前路书')
  await page.getByText(/张图片还不在手机上/).waitFor()
  withPictures()
  await press(page, '重新下载')
  // Six boxes with a route and a note picture each would make 12; without the two missing note
  // pictures it is 10.
  await expect.poll(() => drawnPictures(page)).toBe(SHOWN_PICTURES)

  await goOffline(page.context())
  page = await restart(page)
  await openRoadbook(page, /雅丹/)
  await page.getByText('V1 · 42 个节点').waitFor()
  await expect.poll(() => drawnPictures(page)).toBe(SHOWN_PICTURES)
  expect(await page.getByText(/不在手机上/).count()).toBe(0)

  await press(page, '展开全部 42 个节点')
  const last = page.getByText('终点拱门')
  // One turn of the wheel may not reach the last of 42 boxes, so each round of the poll scrolls
  // further and looks again.
  await expect.poll(() => scrollDown(page).then(() => last.isVisible())).toBe(true)
  await press(page, '收起')
  await press(page, '返回')
  await page.getByText('为探索而生 · 让每一次出行，都成为故事').waitFor()
})

test('a corrected roadbook counts at once, though its last pictures come with the next download', async () => {
  let page = await newDriver(LINYUAN)
  await openRoadbook(page, /雅丹/)
  await page.getByText('V1 · 42 个节点').waitFor()

  server.state.events.publishRoadbook('event-yadan')
  // This stops pictures whose path has a number from 20 to 49 between hyphens: -27- fails, while
  // -07- and -19- come through. The new version therefore arrives with only part of its pictures.
  server.moods.unreachable({ path: /\/media\/.*-[2-4]\d-/ })
  await press(page, '重新下载')
  await page.getByText('V2 · 42 个节点').waitFor()
  await page.getByText(/张图片还不在手机上/).waitFor()
  server.moods.calm()

  // calm() has to come before this, since goOffline sets an outage of its own that must last
  // through the restart.
  const online = await goOffline(page.context())
  page = await restart(page)
  await openRoadbook(page, /雅丹/)
  await page.getByText('V2 · 42 个节点').waitFor()
  await page.getByText(/（改）/).waitFor()
  await page.getByText(/张图片还不在手机上/).waitFor()

  await online()
  await press(page, '重新下载')
  await page.getByText(/张图片还不在手机上/).waitFor({ state: 'detached' })
  await expect.poll(() => drawnPictures(page)).toBe(SHOWN_PICTURES)
})

test('another user of the phone sees none of it, and its owner finds it again', async () => {
  const page = await newDriver(LINYUAN)
  await openRoadbook(page, /雅丹/)
  await page.getByText('V1 · 42 个节点').waitFor()
  // From here on no roadbook or picture can be fetched, for either user. When the owner finds V1
  // again, it can only come from the phone.
  server.moods.unreachable({ path: /\/roadbook\/|\/media\/roadbooks\// })

  const changeTo = async (phoneNumber: string) => {
    await openTab(page, '我的')
    await signOut(page)
    await page.getByPlaceholder('邮箱或手机号').waitFor()
    // The reload drops what the page held in memory, so the next user could meet only what is
    // stored.
    await page.reload()
    await signIn(page, phoneNumber)
    await openRoadbook(page, /雅丹/)
  }
  await changeTo(SUHE)
  await page.getByText('这场赛事还没有下载路书').waitFor()
  expect(await page.getByText(/已缓存|个节点/).count()).toBe(0)

  await changeTo(LINYUAN)
  await page.getByText('V1 · 42 个节点').waitFor()
  await expect.poll(() => drawnPictures(page)).toBe(SHOWN_PICTURES)
})
