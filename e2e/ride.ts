import type { FrameLocator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { beginSignedIn, newDesk, press, server } from './app'
import { only } from './drive'

// Whole drives along the demo stage. The browser's clock is made to run ahead, so that they don't take twenty minutes.

const STEP_MS = 2000

export interface Ride {
  page: Page
  app: FrameLocator
  /** Lets the car drive until that is so. */
  until: (done: () => Promise<boolean>) => Promise<void>
}

/** On a page whose clock was installed. */
export const driveUntil =
  (page: Page): Ride['until'] =>
  async (done) => {
    for (let step = 0; step < 500; step += 1) {
      if (await done()) return
      await page.clock.runFor(STEP_MS)
    }
    throw new Error('The drive did not come so far.')
  }

/** On the demo stage, with the car standing at its start. */
export async function beginStage(): Promise<Ride> {
  const context = await newDesk()
  await context.clock.install()
  const page = await context.newPage()
  await page.goto(`${server.url}/desk`)
  await page.waitForFunction('window.ranvikDesk')
  const app = page.frameLocator('#app')
  await beginSignedIn(app)
  await page.evaluate('ranvikDesk.setRate(2)')
  await page.evaluate('ranvikDesk.beginStage()')
  await press(app, '好的，去授权')
  await app.getByLabel('大里程').waitFor()

  return { page, app, until: driveUntil(page) }
}

export const carAt = async (page: Page) => (await page.evaluate('ranvikDesk.car().metres')) as number
export const isShown = (app: FrameLocator, text: string | RegExp) => app.getByText(text).first().isVisible()

export const waypointNumbers = (stageId = 'stage-yadan-1') => {
  const roadbook = server.state.events.roadbooks.get('event-yadan', stageId)
  return (roadbook?.boxes ?? []).flatMap((box, index) => (box.waypoint ? [index + 1] : []))
}

export const passedNumbers = () =>
  server.state.nodePasses.of(only(server.state.tracks.list()).id).map((pass) => pass.seq_no)

/** Every point of the drive once, and in the order in which it was driven. */
export function expectWholeTrack() {
  const track = only(server.state.tracks.list())
  expect(track.conflicts).toEqual([])
  expect(track.points.map((point) => point.sequence_no)).toEqual(track.points.map((_, index) => index + 1))
  const times = track.points.map((point) => point.device_time)
  expect(times).toEqual([...times].sort((a, b) => a - b))
}
