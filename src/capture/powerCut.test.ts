/*
 * Drives a simulated phone against a development server, cuts its power or kills the app at chosen
 * moments, starts it again and counts the points that are still there. The tests share one phone
 * and one server; most begin with driveOffline, so that the points have to survive on the phone.
 * Simulated time passes through phone.wait, and the bounds reckon with one point a second. After a
 * relaunch a user has to enter again before the unsent journeys are counted.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { devServer } from '../../test/devServer'
import { freshPhone } from '../../test/phone'
import { documentFolder } from '../../test/platform/files'

// A battery that dies takes what was written within the last half minute, whatever file it is in.

const LIN = 'user-linyuan'
const SU = 'user-suhe'
const server = devServer()
const phone = freshPhone()
const drive = (seconds: number) => phone.wait(seconds * 1000, () => phone.fix())

/**
 * The server becomes unreachable before the journey starts, so nothing of that journey can reach
 * it until a test changes the mood.
 */
async function driveOffline(seconds: number): Promise<string> {
  const accessToken = await phone.enter(LIN)
  server.moods.unreachable()
  await phone.state.startJourney({ accessToken, title: '沙海' })
  await drive(seconds)
  return accessToken
}

const pointsLeft = () => phone.state.collectUnsentJourneys().reduce((sum, { points }) => sum + points.length, 0)

test.each([
  [120, 1],
  [400, 1],
  [400, 20],
  [400, 45],
  [400, 100],
  [400, 200],
])('%i s of driving without network are there when the battery dies %i s after the end', async (driven, later) => {
  const accessToken = await driveOffline(driven)
  await phone.state.endJourney({ accessToken })
  await phone.wait(later * 1000)
  await phone.losePower()
  await phone.launch()
  await phone.enter(LIN)
  // After 400 s of driving and 20 s of waiting, 400 - 35 + 20 = 385 points must be left. From 30 s
  // of waiting on, the bound stays at 395.
  expect(pointsLeft()).toBeGreaterThanOrEqual(driven - 35 + Math.min(later, 30))
  // One journey went in, so the relaunch must neither split nor double it.
  expect(phone.state.collectUnsentJourneys()).toHaveLength(1)
})

test('a long journey is there when the battery dies while short ones follow it, one a minute', async () => {
  const accessToken = await driveOffline(10)
  await phone.state.endJourney({ accessToken })
  for (const seconds of [200, 5, 5]) {
    await phone.wait(52_000)
    await phone.state.startJourney({ accessToken, title: '沙海' })
    await drive(seconds)
    await phone.state.endJourney({ accessToken })
  }
  await phone.wait(20_000)
  await phone.losePower()
  await phone.launch()
  await phone.enter(LIN)
  // The four journeys have 10 + 200 + 5 + 5 = 220 points, and 20 may be missing. The long one
  // ended 52 + 5 + 52 + 5 + 20 = 134 s before the cut, with two short ones written after it.
  expect(pointsLeft()).toBeGreaterThanOrEqual(200)
})

test.each([5, 45])('a power cut %i s after a change of drivers loses nothing that was old before it', async (later) => {
  const accessToken = await driveOffline(300)
  await phone.state.endJourney({ accessToken })
  await phone.wait(200_000)
  await phone.state.start()
  await drive(100)
  await phone.enter(SU)
  await phone.wait(later * 1000)
  await phone.losePower()
  await phone.launch()
  await phone.enter(SU)
  await phone.wait(5000)
  // The first driver drove 300 s and then 100 s. With the second one signed in, those points are
  // looked for in the vault, under their owner.
  expect(phone.inVault(LIN).reduce((sum, { points }) => sum + points.length, 0)).toBeGreaterThanOrEqual(400 - 35)
})

test.each([
  ['live', 5],
  ['live', 45],
  ['parked', 2],
  ['parked', 45],
])('what the server refuses of a %s track is there when the battery dies %i s later', async (kind, later) => {
  const accessToken = await driveOffline(120)
  if (kind === 'parked') await phone.state.endJourney({ accessToken })
  server.moods.calm()
  server.moods.refuse(410, { path: '/points' })
  if (kind === 'parked') await phone.state.drainPendingJourneys({ accessToken })
  else await drive(90)
  await phone.wait(later * 1000)
  await phone.losePower()
  await phone.launch()
  await phone.enter(LIN)
  const { loadOfflineVault } = await import('./vault/vaultFile')
  const { owners } = await loadOfflineVault()
  // Refused points may be in the vault or still among the unsent journeys; either place counts as
  // kept.
  const kept = [...owners.flatMap(({ journeys }) => journeys), ...phone.state.collectUnsentJourneys()]
  const numbers = new Set(kept.flatMap(({ points }) => points.map((point) => point.sequence_no)))
  // A live track has 120 + 90 = 210 points. With a cut after 5 s, numbers 1 to 180 (210 - 35 + 5)
  // must all be there; a parked one after 45 s needs 1 to 115.
  const old = (kind === 'parked' ? 120 : 210) - 35 + Math.min(later, 30)
  expect(Array.from({ length: old }, (_, index) => index + 1).filter((number) => !numbers.has(number))).toEqual([])
})

test('a file of parked journeys that got damaged comes back from its copy', async () => {
  const accessToken = await driveOffline(60)
  for (let journey = 0; journey < 3; journey += 1) {
    await phone.state.endJourney({ accessToken })
    await phone.wait(130_000)
    await phone.state.start()
    await drive(10)
  }
  await phone.kill()
  // The JSON breaks off inside a string, so parsing it fails.
  writeFileSync(join(documentFolder, 'ranvik-pending-journeys.json'), '{"version":1,"userId":"user-li')
  await phone.launch()
  await phone.enter(LIN)
  // The three ended journeys hold 60 + 10 + 10 points. The last 10 s belong to a journey that was
  // still running at the kill.
  expect(pointsLeft()).toBeGreaterThanOrEqual(80)
})

test('a finished track that the server has whole does not come back', async () => {
  const accessToken = await phone.enter(LIN)
  await phone.state.startJourney({ accessToken, title: '沙海' })
  await drive(60)
  await phone.state.endJourney({ accessToken })
  await phone.wait(3000)
  await phone.restart()
  await phone.enter(LIN)
  expect(phone.state.collectUnsentJourneys()).toEqual([])
  expect(phone.state.pointsReceived).toBe(0)
})

test('a full storage is said for as long as it lasts', async () => {
  await driveOffline(5)
  phone.diskFull = true
  await drive(5)
  expect(phone.state.isUnsaved).toBe(true)
  phone.diskFull = false
  await drive(5)
  expect(phone.state.isUnsaved).toBe(false)
})
