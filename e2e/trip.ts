import type { BrowserContext, Page } from 'playwright-core'
import { ROUTES } from '../dev-server/explore/catalogue'
import { press } from './app'

// A trip along the explore route among the wind-carved rocks.

const route = ROUTES.find(({ id }) => id === 'route-yadan-sunset')

/** To a place of the route, or so many metres north of it. */
export async function goTo(phone: BrowserContext, name: string, northM = 0): Promise<void> {
  const { lat, lng } = placeOf(name)
  await standAt(phone, { latitude: lat + northM / 111_320, longitude: lng })
}

const placeOf = (name: string) => {
  const place = route?.places.find((one) => one.name === name)
  if (!place) throw new Error(`No place ${name}`)
  return place
}

/** Lays places of the route so many metres north of another one of it, without their tasks, for this phone's time. */
export function layNorthOf(phone: BrowserContext, name: string, northM: Record<string, number>): void {
  const { lat, lng } = placeOf(name)
  for (const [moved, metres] of Object.entries(northM)) {
    const place = placeOf(moved)
    const before = { ...place }
    Object.assign(place, { lat: lat + metres / 111_320, lng, task: undefined })
    phone.once('close', () => Object.assign(place, before))
  }
}

interface Car {
  /** How far beyond the place it is. */
  metres: () => number
  /** A hand takes longer on a busy machine: only there the car comes to this point before the next call, and waits. */
  driveTo: (metres: number) => void
}

/** Drives north by a place, from so many metres before it on. */
export function driveBy(phone: BrowserContext, name: string, fromM: number, kmh: number): Car {
  const { lat, lng } = placeOf(name)
  let metres = fromM
  let end = fromM
  const go = () => {
    metres = Math.min(end, metres + kmh / 3.6)
    void standAt(phone, { latitude: lat + metres / 111_320, longitude: lng }).catch(() => {})
  }
  const timer = setInterval(go, 1000)
  phone.once('close', () => clearInterval(timer))
  return {
    metres: () => metres,
    driveTo: (next) => {
      end = next
    },
  }
}

const receivers = new WeakMap<BrowserContext, ReturnType<typeof setInterval>>()

/** Tells the place every second, as a phone's receiver does. The browser tells it once, when the app may not listen. */
export async function standAt(phone: BrowserContext, place: { latitude: number; longitude: number }): Promise<void> {
  const stop = () => clearInterval(receivers.get(phone))
  if (!receivers.has(phone)) phone.once('close', stop)
  stop()
  await phone.setGeolocation(place)
  receivers.set(
    phone,
    setInterval(() => void phone.setGeolocation(place).catch(() => {}), 1000),
  )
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

/** What the app has written down so far, for the moment before it ends. */
export const storedTexts = (page: Page): Promise<string> =>
  page.evaluate(
    () =>
      new Promise((resolve, reject) => {
        const opening = indexedDB.open('ranvik')
        opening.onerror = reject
        opening.onsuccess = () => {
          const files = opening.result.transaction('files').objectStore('files').getAll()
          files.onerror = reject
          files.onsuccess = () => {
            opening.result.close()
            resolve(files.result.filter((file) => typeof file === 'string').join('\n'))
          }
        }
      }),
  )

/** Of the viewfinder: the page below it has a button of the same name. */
export const shutter = (page: Page) => page.getByRole('dialog').getByRole('button', { name: '拍照', exact: true })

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
