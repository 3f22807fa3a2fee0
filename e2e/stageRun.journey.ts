/*
 * Checks two things about a running stage: that it survives the app being killed and closes when
 * the organiser ends it, and that touches near a tablet's edges do nothing. The first test reads
 * its outcome from the server's only track, the second from the mode switch and the partial
 * distance on the page.
 */
import { expect, test } from 'vitest'
import { beginSignedIn, newDesk, press, server } from './app'
import { type Fix, openDesk } from './drive'
import { beginStage, carAt } from './ride'

const run = () => server.state.tracks.list()[0]

test('a stage goes on after a kill, until the organiser ends it', async () => {
  const delivered: Fix[] = []
  const { page, app } = await openDesk(await newDesk(), delivered)
  await beginSignedIn(app)
  await press(page, '开始演示赛段')
  await press(app, '好的，去授权')
  await page.waitForFunction("document.getElementById('app').contentWindow.location.pathname === '/roadbook-mode'")
  const points = () => run()?.points.length ?? 0
  await expect.poll(points).toBeGreaterThan(20)

  await page.evaluate('ranvikDesk.killApp()')
  await page.evaluate('ranvikDesk.openApp()')
  await expect.poll(() => run()?.deviceEvents.map((event) => event.event_type)).toContain('cold_start_resume')

  await press(page, '组织方结束')
  await app.getByText('组织方已结束本赛段').waitFor()
  await press(app, '知道了')
  await expect.poll(() => run()?.finished).toBe(true)
  expect(run()?.conflicts).toEqual([])
  // Sorting works in place, so the expected list is a copy; otherwise the times would be compared
  // with themselves.
  const times = run()?.points.map((point) => point.device_time) ?? []
  expect(times).toEqual([...times].sort((a, b) => a - b))
  expect(server.state.tracks.list()).toHaveLength(1)
})

test('the hands that hold a tablet press nothing, and one key leads back to the box where the car is', async () => {
  const { page, until } = await beginStage()
  await page.evaluate('ranvikDesk.start()')
  await until(async () => (await carAt(page)) > 300)
  await page.setViewportSize({ width: 1280, height: 800 })
  await page.goto(`${server.url}/roadbook-mode`)
  // The page beside the desk has no permission yet. For a moment after the question nothing takes touches.
  await press(page, '好的，去授权')
  // A trial click presses nothing, but waits until the element could take one.
  await page.getByLabel('小里程', { exact: true }).click({ trial: true })

  // Places count from the key's own edges, except onScreen, which is a position across the window.
  // For a key from 200 to 1200, 100 from the right is 1100.
  const touch = async (name: string, place: { fromLeft: number } | { fromRight: number } | { onScreen: number }) => {
    const key = page.getByLabel(name, { exact: true }).last()
    const { x, y, width, height } = (await key.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 }
    const at =
      'fromRight' in place ? x + width - place.fromRight : 'fromLeft' in place ? x + place.fromLeft : place.onScreen
    await page.mouse.click(at, y + height / 2)
  }
  const partial = () => page.getByLabel('小里程', { exact: true }).textContent()
  // The partial must have left zero, or its reset at the end would prove nothing.
  await expect.poll(partial).not.toBe('0.00')
  const driven = await partial()

  // The question for the permission takes the touches until it has closed.
  const mode = page.getByRole('switch')
  await expect
    .poll(async () => {
      await touch('路书格备注区域', { fromRight: 100 })
      return mode.textContent()
    })
    .toContain('手动模式')
  await press(page, '回到当前')
  await page.getByText('当前', { exact: true }).waitFor()

  // Both touches lie 30 pixels from an edge and must change neither mode nor partial. The same
  // keys did or will answer at 100 pixels, so it is the place that makes the difference.
  await touch('路书格备注区域', { fromRight: 30 })
  await touch('小里程', { onScreen: 30 })
  expect([await mode.textContent(), await partial()]).toEqual([expect.stringContaining('自动模式'), driven])
  await touch('小里程', { fromLeft: 100 })
  await expect.poll(partial).toBe('0.00')
})
