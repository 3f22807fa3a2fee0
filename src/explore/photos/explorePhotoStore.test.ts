/*
 * Takes photos through the real store, with real files in the test's folder, and follows them into
 * a fake album. The test goes through automatic saving, a failure, a retry and a reload from disk,
 * and at the end the album must hold each photo once.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { setAutoSaveToAlbum } from '@/capture/photos/photoFiles'
import { LINYUAN, signIn } from '../../../test/accounts'
import * as disk from '../../../test/platform/files'
import { useExplorePhotoStore } from './explorePhotoStore'

/**
 * Vitest moves vi.mock above the imports, so the state that a mock uses has to be hoisted with it.
 */
const phone = vi.hoisted(() => ({ album: [] as string[], isFull: false }))

vi.mock('@/platform/pictures/album', () => ({
  async saveToAlbum(place: string) {
    if (phone.isFull) throw new Error('no space left')
    phone.album.push(place)
  },
}))
vi.mock('@/consent/permissions/permissions', () => ({ requestAlbumWriteWithRationale: async () => true }))

const ROUTE = { id: 'r', activityId: 'a', name: '落日线', points: [] }
const store = () => useExplorePhotoStore.getState()

async function shoot() {
  const path = join(disk.documentFolder, `camera-${Math.random()}.jpg`)
  writeFileSync(path, 'picture')
  const photo = await store().capture({
    rawUri: `file://${path}`,
    size: { width: 4, height: 3 },
    route: ROUTE,
    fix: null,
  })
  return photo?.localUri ?? ''
}

const saveAll = () => store().saveToAlbum(store().records.map(({ id }) => id))

beforeEach(async () => {
  await store().hydrate(await signIn(LINYUAN).then(() => 'user-linyuan'))
})

test('the photos of a trip get into the album, each once, also after a failure and a restart', async () => {
  await setAutoSaveToAlbum(true)
  const first = await shoot()
  // Capture doesn't wait for the automatic copy, so the test has to.
  await vi.waitFor(() => expect(phone.album).toEqual([first]))
  await setAutoSaveToAlbum(false)
  const others = [await shoot(), await shoot()]
  phone.isFull = true
  // The first photo is in the album already and counts as saved; only the other two fail.
  expect(await saveAll()).toContain('2 张')
  phone.isFull = false
  await saveAll()
  // Signing out first is needed: for the same user hydrate returns without reading the file again.
  await store().hydrate(null)
  await store().hydrate('user-linyuan')
  await saveAll()
  expect(phone.album).toEqual([first, ...others])
})
