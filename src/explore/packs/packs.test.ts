/*
 * Runs whole pack downloads against the local dev server and checks what is then on the disk, in
 * the status and in the server's request log. A restart is played by launch, which loads the app's
 * modules anew, so their memory of known files is gone while the files and the server's log stay.
 * Tests therefore compare two or three launches, or count requests, to show that something came
 * from the disk and not from memory. The server's moods and the fake disk's free bytes bring about
 * the failures.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { LINYUAN } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { deleteFile, documentFolder, listFiles, writeText } from '../../../test/platform/files'
import type { PackStatus } from './packStatus'

/**
 * A line of a single point keeps the pack small, so that whole downloads run quickly.
 */
const LINE = [{ lat: 40.516, lng: 93.09 }]
const ZOOMS = [14, 15, 16]
const photo = (name: string) => `${devServer().url}/media/explore/${name}-small.png`

// The static imports have already run by now; what launch imports later finds this folder.
process.env.RANVIK_DOCUMENTS = documentFolder

/** The app as it is after a start: what it remembers of the files is gone. */
async function launch() {
  // Has to come before the imports below: without it they would return the modules of the launch
  // before, with their remembered columns and photos.
  vi.resetModules()
  const [{ downloadPack }, { offlineTiles }, status, tiles, photos] = await Promise.all([
    import('./downloadPack'),
    import('./offlineTiles'),
    import('./packStatus'),
    import('./tileFiles'),
    import('./photoFiles'),
  ])
  // Imported after the reset too, so that it is the instance which this launch's modules use;
  // changing free bytes on an older one would have no effect.
  const { disk } = await import('../../../test/platform/byteFiles')
  const { useAuthStore } = await import('@/session/authStore')
  await useAuthStore.getState().login({ identity: LINYUAN, password: 'ranvik-demo' })
  const accessToken = useAuthStore.getState().session?.accessToken ?? ''
  const reports: PackStatus[] = []
  // The options come last and so can replace any of the defaults, the token included. Reports of
  // several downloads in one launch gather in the same list.
  const download = (options = {}) =>
    downloadPack({ line: LINE, zooms: ZOOMS, accessToken, onProgress: (one) => reports.push(one), ...options })
  return { disk, download, reports, offlineTiles, ...status, ...tiles, ...photos }
}

/**
 * Counts since the last reset, which happens between tests and not in launch, so requests add up
 * across restarts.
 */
const asked = (part: string) => devServer().state.requestsTo(part).length

// Files and server state outlive a test, so both are cleared here, and a mood set by the test
// before is ended.
beforeEach(async () => {
  await deleteFile('explore-tiles')
  await deleteFile('explore-photos')
  devServer().state.reset()
  devServer().moods.calm()
})

test('a pack is on the phone after a restart, with its real size, and costs nothing the second time', async () => {
  const first = await launch()
  const photos = [photo('rocks-1'), photo('dunes-2')]
  // Nothing is on the phone yet, so this size can't come from measured files; later results say so
  // with actual.
  expect(await first.photoStatus(photos)).toEqual({ total: 2, ready: 0, sizeMb: 0.4 })
  expect(await first.download({ photos })).toMatchObject({ failed: 0, serviceDown: false })
  const { total } = first.reports[0] ?? { total: 0 }
  expect(first.reports.at(-1)).toMatchObject({ total, ready: total, actual: true })

  const second = await launch()
  const status = await second.mapStatus(LINE, ZOOMS)
  // The download's total counts the two photos as well, the map's status only tiles: hence two
  // fewer.
  expect(status).toMatchObject({ total: total - 2, ready: total - 2, actual: true })
  expect(second.packPhotoPlace(photos[0] ?? '')).toMatch(/^explore-photos\/[0-9a-f]{16}\.img$/)
  const before = asked('/map-tiles/')
  await second.download({ photos })
  // All tiles were found on the disk, so the second download adds no tile request.
  expect(asked('/map-tiles/')).toBe(before)
})

test('a download that was cut off goes on where it was', async () => {
  const first = await launch()
  // Stops by the server's own count. Requests already under way may still arrive, so the exact
  // number kept is read afterwards.
  await first.download({ shouldStop: () => asked('/map-tiles/') >= 6 })
  const kept = asked('/map-tiles/')
  const second = await launch()
  await second.download()
  const { total } = second.reports.at(-1) ?? { total: 0 }
  expect(second.reports.at(-1)).toMatchObject({ ready: total })
  // Proves that the first run really was cut off; otherwise the sum below would hold without any
  // resuming.
  expect(kept).toBeLessThan(2 * total)
  // Each tile takes two requests, one per layer. Exactly twice the total over both runs means that
  // nothing was fetched a second time.
  expect(asked('/map-tiles/')).toBe(2 * total)
})

test('what a dying battery has left without content is missing, and comes again', async () => {
  const first = await launch()
  const photos = [photo('rocks-1'), photo('dunes-2')]
  await first.download({ photos })
  const [tile] = first.offlineTiles(LINE, ZOOMS) ?? []
  if (!tile) throw new Error('The pack has no tiles')
  // One layer of one tile and one of the two photos lose their content, but their files stay in
  // the folder listing.
  const places = [first.localTileUri('cva', tile), first.packPhotoPlace(photos[0] ?? '')]
  for (const place of places) await writeText(place, '')

  const second = await launch()
  const { total = 0, ready } = (await second.mapStatus(LINE, ZOOMS)) ?? {}
  // The vec half is still there, yet a tile is ready only with both layers, so exactly one is
  // missing. Asking hasLocalTile works here because mapStatus has looked up the columns before.
  expect([total - (ready ?? 0), second.hasLocalTile('cva', tile)]).toEqual([1, false])
  expect(await second.photoStatus(photos)).toMatchObject({ total: 2, ready: 1 })
  await second.download({ photos })
  // Another launch, so that the repaired state is read from the disk and not from what the second
  // one remembers.
  const third = await launch()
  expect(await third.mapStatus(LINE, ZOOMS)).toMatchObject({ ready: total, actual: true })
  expect(await third.photoStatus(photos)).toMatchObject({ ready: 2 })
})

test.each([
  ['a login page', () => devServer().moods.loginPage(), { serviceDown: true }],
  ['503', () => devServer().moods.refuse(503), { serviceDown: true }],
  ['500 six times in a row', () => devServer().moods.refuse(500), { serviceDown: true }],
  [
    'a full disk',
    (disk: { freeBytes: number | null }) => {
      // A thousand bytes, too few to go on with.
      disk.freeBytes = 1000
    },
    { serviceDown: false, diskFull: true },
  ],
])('%s ends the download, and leaves no tile that is none', async (_, happen, result) => {
  const { disk, download, mapStatus } = await launch()
  // Trouble starts after launch, so that signing in isn't hit by it, and because the disk to fill
  // belongs to that launch.
  happen(disk)
  expect(await download()).toMatchObject(result)
  // The download has to give up early instead of trying the whole pack against a service that is
  // down.
  expect(asked('/map-tiles/')).toBeLessThan(14)
  expect(await listFiles('explore-tiles/vec')).toEqual([])
  expect(await mapStatus(LINE, ZOOMS)).toMatchObject({ ready: 0 })
})

test('photos, which come unasked, leave the last room to the track', async () => {
  const { disk, download } = await launch()
  // Far more than one photo needs, and still counted as full: with photosOnly a reserve has to
  // stay free.
  disk.freeBytes = 50 * 1024 ** 2
  expect(await download({ photos: [photo('rocks-1')], photosOnly: true })).toMatchObject({ diskFull: true })
  expect(await listFiles('explore-photos')).toEqual([])
})

test('a token that ends on the way is renewed', async () => {
  const { download } = await launch()
  // The token that launch handed to the download is now refused, while the refresh token still
  // works, so it can only finish by renewing.
  devServer().state.accounts.revokeTokens({ keepRefresh: true })
  expect(await download()).toMatchObject({ failed: 0, serviceDown: false })
})

test('single failures are passed over, and a half tile is completed', async () => {
  const { download, reports } = await launch()
  // Five refusals stay just below the six in a row that count as a service that is down.
  devServer().moods.refuse(500, { path: '/map-tiles/cva', times: 5 })
  expect(await download()).toMatchObject({ failed: 5, serviceDown: false })
  const before = asked('/map-tiles/')
  expect(await download()).toMatchObject({ failed: 0 })
  // The vec halves of the five tiles were kept, so only their cva halves are asked for again: five
  // requests, not ten.
  expect(asked('/map-tiles/') - before).toBe(5)
  expect(reports.at(-1)).toMatchObject({ actual: true })
})

test('a coarser tile stands in for one that is missing', async () => {
  await writeText('explore-tiles/vec/10/800/380.png', 'a tile')
  const { localAncestor, lookUpColumns, tileSource } = await launch()
  const tile = { z: 12, x: 3202, y: 1523 }
  // Unknown columns answer no, so the tile's own column and those of both ancestors are looked up
  // first: x 3202 becomes 1601 at zoom 11 and 800 at zoom 10.
  await lookUpColumns([12, 11, 10].map((z) => ({ z, x: tile.x >> (12 - z) })))
  // Two levels up the scale is 4. 3202 is 4 × 800 + 2 and 1523 is 4 × 380 + 3, which gives column
  // 2 and row 3 of the coarser tile.
  expect(localAncestor('vec', tile)).toEqual({ tile: { z: 10, x: 800, y: 380 }, scale: 4, col: 2, row: 3 })
  // One level reaches only zoom 11, where nothing is kept, and the file lies in the other layer
  // for cva.
  expect([localAncestor('vec', tile, 1), localAncestor('cva', tile)]).toEqual([null, null])
  expect(tileSource('vec', tile, null)).toBeNull()
  expect(tileSource('vec', { z: 10, x: 800, y: 380 }, null)).toEqual({ place: 'explore-tiles/vec/10/800/380.png' })
})

test('photos are found by their address', async () => {
  const { photoFileName, packPhotos } = await launch()
  // Pins the name's formula: two 32-bit hashes in eight hex digits each, the second with start and
  // factor swapped. If it changed, photos already on a phone would no longer be found.
  expect([photoFileName(''), photoFileName('abc')]).toEqual(['811c9dc501000193.img', '1a47e90bd08b9f87.img'])
  const of = (...urls: string[]) => ({ photos: urls.map((url) => ({ url })) as never })
  // Two points share b, which is listed once, at its first place.
  expect(packPhotos([of('a', 'b'), of('b'), of('')])).toEqual(['a', 'b'])
})
