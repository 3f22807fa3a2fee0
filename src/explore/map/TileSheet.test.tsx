// @vitest-environment happy-dom
import { render, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { readText, writeText } from '@/platform/storage/files'
import { TileSheet } from './TileSheet'

test('a damaged tile on the phone makes way for the one that the server has', async () => {
  // The server would answer at any time, so a call that doesn't come is the sheet's own choice.
  const ask = vi.fn(async (_: string) => new Response('tile'))
  vi.stubGlobal('fetch', ask)
  const place = 'explore-tiles/vec/3/2/1.png'
  await writeText(place, 'half a til')
  const settled = vi.fn()
  // The window covers a single square of 256 px: 512 / 256 = 2 and 256 / 256 = 1, the column and
  // row in the file's path. A higher attempt makes the sheet try again.
  const sheet = (attempt: number) => (
    <TileSheet
      {...{ zoom: 3, sheetX: 0, sheetY: 0, left: 512, top: 256, right: 768, bottom: 512 }}
      layers={['vec']}
      access={{ token: 'token', attempt, onSettled: settled }}
    />
  )
  const { rerender } = render(sheet(0))
  // The first failure may have been the phone's.
  await waitFor(() => expect(settled).toHaveBeenCalledWith(false))
  // While offline, a second failure must not cost the file, as nothing could replace it.
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  rerender(sheet(1))
  await waitFor(() => expect(settled).toHaveBeenCalledTimes(2))
  expect(await readText(place)).toBe('half a til')
  network.mockReturnValue(true)
  rerender(sheet(2))
  await waitFor(() => expect(ask.mock.lastCall?.[0]).toContain('/vec/3/2/1'))
  await waitFor(async () => expect(await readText(place)).toBeNull())
})
