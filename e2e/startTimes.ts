import type { FrameLocator, Page } from 'playwright-core'
import { press, server } from './app'

// Starts come by the real clock, however far a busy machine has got until then.

const MINUTE_MS = 60_000

/** The driver comes to the start in good time: nothing starts while they sign in and check their phone. */
export const startInGoodTime = (stageId: string): void =>
  server.state.events.moveStart(stageId, Date.now() + 9 * MINUTE_MS)

/** The driver has read it with so much left at least. */
const LEFT_MS = 5000

interface Waiting {
  page: Page
  app: FrameLocator
}

/** The organiser moves a start that the driver waits for; again where it has passed before they knew. Gives its moment. */
export async function moveStart({ page, app }: Waiting, stageId: string, aheadMs: number): Promise<number> {
  for (;;) {
    const startsAt = Date.now() + aheadMs
    server.state.events.moveStart(stageId, startsAt)
    // In the last minutes the page asks every 15 seconds by itself, before that when the network returns.
    if (aheadMs > MINUTE_MS) {
      await page.evaluate("document.getElementById('app').contentWindow.dispatchEvent(new Event('online'))")
    }
    const clock = new Date(startsAt).toTimeString().slice(0, 8)
    // After midnight the date stands before it.
    await app.getByText(new RegExp(`^你的发车时间改为 .*${clock}$`)).waitFor()
    if (startsAt - Date.now() < LEFT_MS) continue
    await press(app, '知道了，按新时间计时')
    return startsAt
  }
}
