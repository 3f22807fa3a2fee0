import type { BrowserContext, FrameLocator, Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Track } from '../dev-server/tracks/tracks'
import { press, server } from './app'

// A drive on the desk, ten fixes a second, and what has to arrive of it.

export interface Fix {
  coords: { latitude: number; longitude: number }
  timestamp: number
}

/** The desk with the app on it, and every fix that the drive delivered, kept where a kill can't reach. */
export async function openDesk(context: BrowserContext, delivered: Fix[]) {
  const page = await context.newPage()
  await page.exposeFunction('noted', (fix: Fix) => delivered.push(fix))
  await page.goto(`${server.url}/desk`)
  await page.waitForFunction('window.ranvikDesk')
  await page.evaluate('ranvikDesk.watch((fix) => noted(fix)), ranvikDesk.setRate(10), ranvikDesk.start()')
  return { page, app: page.frameLocator('#app') }
}

export const openCapture = async (page: Page, app: FrameLocator) => {
  await page.evaluate("document.getElementById('app').src = '/capture'")
  await app.getByText('当前归属').waitFor()
}

/** For the first time on this phone; resolves when the server has a part of the track. */
export async function startRecording(app: FrameLocator): Promise<void> {
  await press(app, '开始轨迹')
  await press(app, '好的，去授权')
  await expect.poll(() => server.state.tracks.list()[0]?.points.length ?? 0).toBeGreaterThan(0)
}

/** Gives the time before the stop, when the server has all that it can get. */
export async function stopRecording(app: FrameLocator): Promise<number> {
  // On a busy machine a click is reported long after it has happened.
  const stoppedAt = Date.now()
  await press(app, '停止轨迹')
  await expect.poll(() => app.getByText('待上传').locator('..').textContent()).toBe('待上传0')
  return stoppedAt
}

export const only = (tracks: Track[]): Track => {
  expect(tracks).toHaveLength(1)
  return tracks[0] as Track
}

/** The fixes from the track's first point to its stop that the server lacks. */
export function missingFixes({ points }: Track, delivered: Fix[], stoppedAt: number): Fix[] {
  const stored = new Set(points.map((point) => `${point.device_time}:${point.lat}:${point.lng}`))
  const first = points[0]?.device_time ?? 0
  return delivered
    .filter(({ timestamp }) => timestamp >= first && timestamp <= stoppedAt)
    .filter(({ coords, timestamp }) => !stored.has(`${timestamp}:${coords.latitude}:${coords.longitude}`))
}
