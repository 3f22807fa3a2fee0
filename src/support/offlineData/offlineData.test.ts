/*
 * Takes the offline export through its whole path: drives that could not be sent, the reading, the
 * written file, and the clearing of old files. Before each test one user leaves five unsent points
 * on the phone, so a test that signs in somebody else begins with two owners. The helpers work on
 * shared phone and server state, which makes the order of their calls matter.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { devServer } from '../../../test/devServer'
import { freshPhone } from '../../../test/phone'
import * as disk from '../../../test/platform/files'
import { buildExportFileName, isOutdatedExport, type OfflineExportBundle } from './exportBundle'

vi.mock('@/platform/otherApps/sharing', () => ({ canShareFiles: async () => true, shareFile: async () => 'shared' }))

const server = devServer()
const phone = freshPhone()
const FOLDER = 'cache/exports'

/**
 * Both stores are hydrated for the same user, because the export counts their contents as live
 * data only when each of them names the user who asks.
 */
async function enter(userId: string): Promise<string> {
  const token = phone.signIn(userId)
  const { useExecutionStore } = await import('@/execution/executionStore')
  await phone.state.hydrateOfflineQueue(userId)
  const roadbook = { cachedRoadbookVersionId: null, cachedRoadbookChecksum: null }
  await useExecutionStore.getState().hydrate({ currentUserId: userId, ...roadbook })
  phone.state.setTrackContext({ userId, eventId: 'event-dunes' })
  await phone.settle()
  return token
}

/**
 * The server is out of reach until the journey has ended, so its points stay on the phone. Five
 * seconds leave five points, as the sequence numbers expected below show.
 */
async function driveAway(accessToken: string, seconds: number): Promise<void> {
  server.moods.unreachable()
  await phone.state.start()
  await phone.wait(seconds * 1000, () => phone.fix())
  await phone.state.endJourney({ accessToken })
  server.moods.calm()
}

beforeEach(async () => {
  await driveAway(await enter('user-linyuan'), 5)
})

test('one file has what two users left on the phone, also what the server will not take', async () => {
  const accessToken = await enter('user-admin')
  await driveAway(accessToken, 3)
  server.moods.refuse(409, { path: '/tracks', detail: '活动已归档，服务器不再接收数据。' })
  const sent = phone.state.drainPendingJourneys({ accessToken })
  await phone.settle()
  await sent
  // A refused journey is no longer pending, yet it must still turn up in the export. That is why
  // zero is checked before the reading.
  expect(phone.state.pendingJourneyCount).toBe(0)

  const { exportOfflineData, readOfflineData } = await import('./offlineData')
  const reading = readOfflineData('user-admin')
  await phone.settle()
  // The owner from the vault comes first and the signed-in user after it; the two reasons are
  // expected in that order.
  const reasons = (await reading).owners.map(({ journeys }) => journeys[0]?.lastError)
  expect(reasons).toEqual([expect.stringMatching(/不会再自动上传/), expect.stringMatching(/活动已归档/)])

  const message = exportOfflineData({ userId: 'user-admin', displayName: '赛事管理员' })
  await phone.settle()
  expect(await message).toBe('已导出 2 条旅程 / 8 个点 / 0 条过点')

  const [name = ''] = await disk.listFiles(FOLDER)
  const bundle: OfflineExportBundle = JSON.parse((await disk.readText(`${FOLDER}/${name}`)) ?? '')
  expect(bundle).toMatchObject({ format: 'ranvik-offline-export', version: 1, exportedBy: { userId: 'user-admin' } })
  const points = bundle.owners.map(({ userId, journeys }) => [
    userId,
    journeys[0]?.points.map((one) => one.sequence_no),
  ])
  // The 5 and 3 points here are the 8 that the message above counts.
  expect(points).toEqual([
    ['user-linyuan', [1, 2, 3, 4, 5]],
    ['user-admin', [1, 2, 3]],
  ])
})

test('yesterday’s exports are deleted, and nothing else', async () => {
  const now = Date.now()
  // One second past the limit of 86,400,000 ms, while the next name is 400 seconds short of it.
  // File names keep whole seconds only, so an age read from them can come out up to 999 ms too
  // high; both distances are wide enough for that.
  const old = buildExportFileName('dev-android-0123456789abcdef', now - 86_401_000)
  const fresh = buildExportFileName('…', now - 86_000_000)
  expect([old, fresh, 'notes.json'].map((name) => isOutdatedExport(name, now))).toEqual([true, false, false])
  for (const name of [old, fresh]) await disk.writeText(`${FOLDER}/${name}`, '{}')
  const { deleteOldExports } = await import('./offlineData')
  const done = deleteOldExports()
  await phone.settle()
  await done
  expect(await disk.listFiles(FOLDER)).toEqual([fresh])
})
