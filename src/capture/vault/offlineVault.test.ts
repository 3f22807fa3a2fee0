/*
 * Checks that archiving neither loses nor doubles anything, and that the vault file survives a
 * restart. Each call of `archiveIntoVault` gets the vault that the one before returned, as a vault
 * isn't changed in place. Only the last test goes through `vaultFile` and the disk.
 */
import { readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { freshPhone } from '../../../test/phone'
import { documentFolder } from '../../../test/platform/files'
import type { PendingJourney } from '../parked/pendingJourney'
import {
  archiveIntoVault,
  collectNodePassGroups,
  EMPTY_OFFLINE_VAULT,
  type PendingNodePass,
  type VaultNodePassGroup,
} from './offlineVault'

const phone = freshPhone()

/**
 * The title is also the provider of each point, so a merged list shows which copy a point came
 * from. `finished` is missing, so a journey without points owes no finish and counts as nothing.
 */
const journey = (title: string, numbers: number[], trackId = 'track-1') =>
  ({
    trackId,
    title,
    points: numbers.map((sequence_no) => ({ sequence_no, device_time: 1, lat: 1, lng: 1, provider: title })),
  }) as unknown as PendingJourney

/**
 * All passes share the item 7, so `seqNo` alone tells them apart.
 */
const group = (seqNos: number[], more: Partial<VaultNodePassGroup> = {}): VaultNodePassGroup => ({
  trackId: 'track-1',
  roadbookVersionId: 'v1',
  eventId: null,
  stageId: null,
  blockedReason: null,
  pending: seqNos.map((seqNo) => ({ roadbookItemId: 7, seqNo, lat: 1, lng: 1, passDeviceTime: 1 }) as PendingNodePass),
  ...more,
})

test('nothing to keep changes nothing', () => {
  const data = { userId: 'a', journeys: [journey('x', [])], nodePassGroups: [group([])], now: 1 }
  // The very same object comes back, not just an equal one.
  expect(archiveIntoVault(EMPTY_OFFLINE_VAULT, data)).toBe(EMPTY_OFFLINE_VAULT)
})

test('a track that comes twice is one; its fuller copy tells about it, the first copy of a point holds', () => {
  const first = archiveIntoVault(EMPTY_OFFLINE_VAULT, {
    userId: 'a',
    journeys: [journey('old', [1, 2, 3, 4, 5])],
    now: 1,
  })
  // A second owner shows that `a` is later updated in its place and not moved to the end.
  const other = archiveIntoVault(first, { userId: 'b', journeys: [journey('b', [1])], now: 2 })
  // Six points against five: the new copy gives the title. Both have 4 and 5, where the old ones
  // hold, so five old and four new remain.
  const { owners } = archiveIntoVault(other, { userId: 'a', journeys: [journey('new', [4, 5, 6, 7, 8, 9])], now: 3 })
  expect(owners.map(({ userId, archivedAt }) => [userId, archivedAt])).toEqual([
    ['a', 3],
    ['b', 2],
  ])
  expect(owners[0]?.journeys).toHaveLength(1)
  expect(owners[0]?.journeys[0]?.title).toBe('new')
  expect(owners[0]?.journeys[0]?.points.map((point) => point.provider)).toEqual([
    ...Array(5).fill('old'),
    ...Array(4).fill('new'),
  ])
})

test('node passes of one run are kept once, and what was unknown is filled in', () => {
  const first = archiveIntoVault(EMPTY_OFFLINE_VAULT, { userId: 'a', nodePassGroups: [group([1, 2])], now: 1 })
  // Pass 3 comes twice in one addition and is still kept once. The group of `v2` is another run,
  // although the track is the same.
  const more = [group([2, 3, 3], { stageId: 's1' }), group([1], { roadbookVersionId: 'v2' })]
  const [owner] = archiveIntoVault(first, { userId: 'a', nodePassGroups: more, now: 2 }).owners
  expect(owner?.nodePassGroups).toEqual([group([1, 2, 3], { stageId: 's1' }), more[1]])
  // What waits of a run and what was refused of it come together, also for somebody who is new to the vault.
  const both = [group([1]), group([2])]
  const [newcomer] = archiveIntoVault(EMPTY_OFFLINE_VAULT, { userId: 'b', nodePassGroups: both, now: 1 }).owners
  expect(newcomer?.nodePassGroups).toEqual([group([1, 2])])
})

test('a queue of node passes gives its current run, then the parked ones', () => {
  // A queue has no event or stage for its current run; they come out as null.
  const { eventId, stageId, ...current } = group([1])
  const parked = [group([]), group([2], { trackId: 'track-0', eventId: 'e' })]
  expect(collectNodePassGroups({ ...current, parked })).toEqual([group([1]), parked[1]])
  expect(collectNodePassGroups({ ...current, trackId: null, parked: [] })).toEqual([])
})

test('what the file holds is read back; a vault that can not be read is set aside first', async () => {
  const name = 'ranvik-offline-vault.json'
  // Written before the first import, so that the first change meets it. Its version isn't the one
  // that `readVault` accepts.
  writeFileSync(join(documentFolder, name), '{"version":2,"owners":[]}')
  const journeys = [journey('夜路', [1, 2]), journey('x', [3], 'track-2')]
  const { mutateOfflineVault } = await import('./vaultFile')
  const saved = await mutateOfflineVault((vault) =>
    archiveIntoVault(vault, { userId: 'a', journeys, nodePassGroups: [group([1])], now: 1 }),
  )
  await mutateOfflineVault((vault) => archiveIntoVault(vault, { userId: 'b', journeys, now: 1 }))
  expect(readdirSync(documentFolder)).toContain(`${name}.damaged-1`)
  await phone.restart()
  const { loadOfflineVault } = await import('./vaultFile')
  // Compared with what the first change returned, so titles and points must come through the file
  // unharmed.
  expect(await loadOfflineVault()).toMatchObject({
    version: 1,
    owners: [saved.owners[0], { userId: 'b', archivedAt: 1, journeys, nodePassGroups: [] }],
  })
})
