/*
 * Drives a simulated stage to its end while the odometer, the clock, the signal and the running
 * app are disturbed in turn, then checks the waypoints that count as passed. The page's
 * `ranvikDesk` steers the car, and the app is read and tapped through its labels. `driveTo` waits
 * for at least the given distance, so its targets have to rise through the run.
 */
import type { FrameLocator } from 'playwright-core'
import { expect, test } from 'vitest'
import { press, server } from './app'
import { only } from './drive'
import { beginStage, carAt, isShown, passedNumbers, waypointNumbers } from './ride'

/** With one finger: pages to the box where the car stands, and sets the odometer by it. */
async function setOdometerBy(app: FrameLocator, metres: number): Promise<void> {
  // Rounded to two decimals of a kilometre, like the totals it is compared with: 1234 metres
  // becomes 1.23, and the loop below ends on equality.
  const wanted = Number((metres / 1000).toFixed(2))
  const totals = app.getByLabel('路书格总里程')
  const topBox = async () => Number(await totals.first().textContent())
  // The top box is read again after each tap, because a tap turns the page. The cap keeps a total
  // that is not found from holding the test up.
  for (let taps = 0; taps < 42 && (await topBox()) !== wanted; taps += 1) {
    const isAhead = (await topBox()) < wanted
    await app
      .getByLabel('路书格备注区域')
      .nth(isAhead ? 1 : 0)
      .click()
  }
  await totals.first().dblclick()
  await app.getByText(/大里程已校准到/).waitFor()
  await app.getByRole('switch', { name: '手动模式' }).click()
}

test('a wrong turn, a clock that is put back, a dead zone of half the stage and a kill: the driver is back at the right box', async () => {
  const { page, app, until } = await beginStage()
  const boxes = server.state.events.roadbooks.get('event-yadan', 'stage-yadan-1')?.boxes ?? []
  const odometer = async () => 1000 * Number(await app.getByLabel('大里程').textContent())
  const driveTo = (metres: number) => until(async () => (await carAt(page)) >= metres)
  /** Up to a box that the driver knows again, and there the odometer is set. */
  const findBackAt = async (box: number) => {
    const metres = boxes[box]?.metres ?? 0
    await driveTo(metres)
    // The car stands still while the pages are turned, so the distance of the box still holds when
    // the odometer is set by it.
    await page.evaluate('ranvikDesk.pause()')
    await setOdometerBy(app, metres)
    await page.evaluate('ranvikDesk.start()')
    expect(Math.abs((await odometer()) - (await carAt(page)))).toBeLessThan(300)
  }

  await page.evaluate('ranvikDesk.setPace(3), ranvikDesk.start()')
  await driveTo(1000)
  await page.evaluate('ranvikDesk.turnWrong(2000)')
  await driveTo((await carAt(page)) + 1)
  expect((await odometer()) - (await carAt(page))).toBeGreaterThan(3000)
  await findBackAt(4)

  await page.evaluate('ranvikDesk.setClock(-120_000)')
  await driveTo(4000)
  expect(Math.abs((await odometer()) - (await carAt(page)))).toBeLessThan(500)

  const driven = await odometer()
  await page.evaluate('ranvikDesk.reloadApp()')
  await expect.poll(odometer).toBeGreaterThan(driven - 200)

  // Counted before the signal goes. The final checks use it to show that there is no gap among the
  // waypoints passed until here.
  const passedBefore = passedNumbers().length
  await page.evaluate('ranvikDesk.setSignal(false)')
  await driveTo(9000)
  await page.evaluate('ranvikDesk.killApp()')
  await driveTo(9500)
  await page.evaluate('ranvikDesk.openApp()')
  await app.getByLabel('大里程').waitFor()
  await driveTo(13_700)
  await page.evaluate('ranvikDesk.setSignal(true)')
  await findBackAt(31)
  await driveTo(19_300)
  await until(() => isShown(app, '已到终点区'))

  await app.getByRole('button', { name: /^已验证/ }).click()
  await app.getByText(/个航点在车辆驶过时没有验证成功/).waitFor()
  await press(app, '返回执行页')
  await press(app, '结束赛段')
  await app.getByRole('button', { name: '结束赛段', exact: true }).last().click()
  await until(async () => only(server.state.tracks.list()).finished)

  const passed = passedNumbers()
  // The set drops duplicates and the sort puts the rest in rising order, so equality rules out
  // both a doubled number and a wrong order.
  expect(passed).toEqual([...new Set(passed)].sort((a, b) => a - b))
  const missed = waypointNumbers().filter((number) => !passed.includes(number))
  expect(passed.slice(0, passedBefore)).toEqual(waypointNumbers().slice(0, passedBefore))
  // Waypoint numbers start at 1 and boxes at 0, so number 32 is looked up at index 31. A number
  // without a box counts as 0 metres and fails the lower bound.
  expect(
    missed.every((number) => (boxes[number - 1]?.metres ?? 0) > 3900 && (boxes[number - 1]?.metres ?? 0) < 13_800),
  ).toBe(true)
  // An empty list would satisfy `every` above, so some misses are demanded as well.
  expect(missed.length).toBeGreaterThan(3)
  expect(only(server.state.tracks.list()).conflicts).toEqual([])
})
