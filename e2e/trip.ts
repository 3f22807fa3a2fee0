import type { BrowserContext, Page } from 'playwright-core'
import { ROUTES } from '../dev-server/explore/catalogue'
import { press } from './app'

// A trip along the explore route among the wind-carved rocks.

const route = ROUTES.find(({ id }) => id === 'route-yadan-sunset')

/** To a place of the route, or so many metres north of it. */
export async function goTo(phone: BrowserContext, name: string, northM = 0): Promise<void> {
  const place = route?.places.find((one) => one.name === name)
  if (!place) throw new Error(`No place ${name}`)
  await phone.setGeolocation({ latitude: place.lat + northM / 111_320, longitude: place.lng })
}

/** From the page with the checks before a trip, at the route's start, to the open roadbook. */
export async function setOff(page: Page): Promise<void> {
  await press(page, '开始这段旅程')
  await page.getByRole('radio', { name: '完整轨迹' }).click()
  await press(page, '继续')
  await page.getByText('到起点了').waitFor()
  await press(page, '开始这段旅程')
  await page.getByText('已打 0 / 5').waitFor()
}

export const shutter = (page: Page) => page.getByRole('button', { name: '拍照', exact: true }).last()

/** Taps away the card that tells of a success. It goes by itself after two seconds, which a slow tap can miss. */
export async function passCard(page: Page): Promise<void> {
  const card = page.getByRole('button', { name: '回到路书' })
  await card.click({ timeout: 2000 }).catch(() => {})
  await card.waitFor({ state: 'detached' })
}

/** The last yes before the moment in which it can be taken back. */
export async function finishTrip(page: Page): Promise<void> {
  await press(page, '结束旅程')
  await page.getByRole('button', { name: '结束旅程', exact: true }).last().click()
}
