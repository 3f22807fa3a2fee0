/*
 * Walks one phone through saving a route with its photos and offline map, using it with the server
 * out of reach, and being led to its start. The single test keeps one phone and one page
 * throughout, so each stage depends on what the earlier ones have stored. The position comes from
 * the points below and the network from the server's moods, and both are set before the page is
 * opened again.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { beginSignedIn, newPhone, openApp, press, server } from './app'
import { standAt } from './trip'

const CAMP = { latitude: 40.516, longitude: 93.09 }
const BY_THE_CAMP = { latitude: 40.516, longitude: 93.0935 }
const WEST_OF_THE_CAMP = { latitude: 40.5, longitude: 93.05 }

/** Whether there is ground, sharp or coarse, where the route goes through the middle of the map. */
const showsGround = (page: Page): Promise<boolean> =>
  page.evaluate(() => {
    const images = [...document.querySelectorAll('img')].filter(({ style }) => style.visibility === 'visible')
    const credit = [...document.querySelectorAll('div')].find((element) => element.textContent === '© 天地图')
    // Half of the credit's lower edge is taken as the middle: a bottom of 600 gives 300. Without
    // the credit it falls to 0, the top edge of the window.
    const middle = (credit?.getBoundingClientRect().bottom ?? 0) / 2
    return [-15, 0, 15].every((aside) =>
      images.some((image) => {
        const { left, right, top, bottom } = image.getBoundingClientRect()
        const x = innerWidth / 2 + aside
        // An image that failed to load has a natural width of 0 and doesn't count as ground, even
        // where it covers the point.
        return image.naturalWidth > 0 && left <= x && x <= right && top <= middle && middle <= bottom
      }),
    )
  })

test('a route is taken along into a valley without network, and leads to its start', async () => {
  const phone = await newPhone()
  await phone.grantPermissions(['geolocation'])
  await standAt(phone, WEST_OF_THE_CAMP)
  const page = await openApp(phone)
  await beginSignedIn(page)

  await page.goto(`${server.url}/explore-activity?activityId=activity-yadan`)
  const route = page.getByRole('button', { name: /魔鬼城日落线/ })
  await page.getByRole('button', { name: /点上面的路线出发/ }).click()
  await expect.poll(async () => (await route.boundingBox())?.y).toBeLessThan(700)
  await route.click()
  await page.getByRole('button', { name: /金狮迎宾/ }).click()
  await press(page, '展开全文')
  await page.getByText(/岩体很脆/).waitFor()
  await page.getByRole('button', { name: '关闭', exact: true }).last().click()

  // The photos come while a finger is on the button below them, which has to stay where it is.
  const photos = server.moods.hold({ path: '/media/explore/', times: 100 })
  await press(page, '出发')
  await page.getByText(/^已存到手机 · 照片 \d \/ 7$/).waitFor()
  // A click needs press and release on the same button, so if the arriving photos moved it, the
  // download would not begin.
  await page.getByRole('button', { name: '离线地图（可选）：下载' }).hover()
  await page.mouse.down()
  photos.letGo()
  await page.getByText('已存到手机', { exact: true }).waitFor()
  await page.mouse.up()
  await page.getByText(/^已下载 /).waitFor()

  // The valley, after a restart of the app.
  await standAt(phone, BY_THE_CAMP)
  server.moods.unreachable()
  await page.goto(`${server.url}/explore-start?routeId=route-yadan-sunset`)
  await page.getByText('用的是上次存的').waitFor()
  await page.getByText(/^已下载 /).waitFor()
  await press(page, '开始这段旅程')
  await press(page, '继续')
  await page.getByText('先去起点：雅丹营地').waitFor()
  await page.getByText('直线距离').waitFor()
  // Ground is polled before each press: at the opening zoom, after one step in, and then after
  // each of the first four steps out.
  for (const step of ['放大', '缩小', '缩小', '缩小', '缩小', '缩小']) {
    await expect.poll(() => showsGround(page)).toBe(true)
    await press(page, step)
  }

  // Without the page of the route the phone still leads to what it holds.
  await page.goto(`${server.url}/explore-route?routeId=route-yadan-sunset`)
  await press(page, '路线已存到手机，去出发')
  await page.getByText('用的是上次存的').waitFor()

  server.moods.calm()
  await standAt(phone, WEST_OF_THE_CAMP)
  await page.goto(`${server.url}/explore-approach?routeId=route-yadan-sunset&scope=checkins`)
  await page.getByText(/约 \d+ 分钟/).waitFor()
  await press(page, '用地图 App 导航')
  // Seen from this position the camp lies 0.016 degrees further north and 0.04 degrees further
  // east, hence northeast.
  await page.getByText(/在你东北方向/).waitFor()
  await press(page, '关闭')
  await standAt(phone, CAMP)
  await page.getByText('到起点了').waitFor()
  await page.getByText('只传打卡点').waitFor()
})
