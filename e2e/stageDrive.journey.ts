/*
 * Drives the demo stage to its finish on the page's own clock, ends it, takes that back and ends
 * it again. The server's track has to stay open after the first ending and close after the second,
 * with the passed waypoints equal to the expected ones.
 */
import { expect, test } from 'vitest'
import { press, server } from './app'
import { only } from './drive'
import { beginStage, carAt, expectWholeTrack, isShown, passedNumbers, waypointNumbers } from './ride'

test('the demo stage from its start to its finish: every waypoint once, and a finish that can be taken back', async () => {
  const { page, app, until } = await beginStage()
  await page.evaluate('ranvikDesk.setPace(3), ranvikDesk.start()')
  await until(async () => (await isShown(app, /DZ 限速/)) && (await isShown(app, /超速 \+/)))
  await until(() => isShown(app, '已到终点区'))
  await until(async () => (await carAt(page)) > 19_300)
  await page.clock.runFor(5000)

  await press(app, '结束赛段')
  await app.getByText('已验证航点').waitFor()
  await app.getByRole('button', { name: '结束赛段', exact: true }).last().click()
  await press(app, '撤销结束')
  // Gives an ending that was still running time to reach the server before the track is checked.
  await page.clock.runFor(12_000)
  expect(only(server.state.tracks.list()).finished).toBe(false)
  await press(app, '结束赛段')
  await app.getByRole('button', { name: '结束赛段', exact: true }).last().click()
  await app.getByText('正在结束本赛段…').waitFor()
  await until(async () => only(server.state.tracks.list()).finished)

  expect(passedNumbers()).toEqual(waypointNumbers())
  expectWholeTrack()
})
