import { expect, test } from 'vitest'
import { beginSignedIn, newDesk, press, server } from './app'
import { type Fix, openDesk } from './drive'

const run = () => server.state.tracks.list()[0]

test('a stage goes on after a kill, until the organiser ends it', async () => {
  const delivered: Fix[] = []
  const { page, app } = await openDesk(await newDesk(), delivered)
  await beginSignedIn(app)
  await press(page, '开始演示赛段')
  await app.getByRole('button', { name: '好的，去授权' }).click()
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
  const times = run()?.points.map((point) => point.device_time) ?? []
  expect(times).toEqual([...times].sort((a, b) => a - b))
  expect(server.state.tracks.list()).toHaveLength(1)
})
