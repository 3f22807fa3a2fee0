// @vitest-environment happy-dom
import { fireEvent, render, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { TileImage } from './TileImage.web'

test('a login page in place of a tile is not kept: the next attempt asks the server again', async () => {
  // Makes a new Response for each call, since a body can be read only once.
  const ask = vi.fn(async () => new Response('<html>login</html>'))
  vi.stubGlobal('fetch', ask)
  const source = { url: 'https://tiles.test/vec/1/0/0', token: 'token' }
  const tile = (attempt: number) => <TileImage source={source} attempt={attempt} left={0} top={0} size={256} />
  const { container, rerender } = render(tile(0))
  const image = container.querySelector('img') as HTMLImageElement
  await waitFor(() => expect(image.src).toContain('data:'))
  // Fired by hand, as a browser would on bytes that are no image. This has to drop the kept
  // address, or the next attempt would take that and `ask` would stay at one call.
  fireEvent.error(image)
  rerender(tile(1))
  await waitFor(() => expect(ask).toHaveBeenCalledTimes(2))
})

test('a tile that is on its way is not asked for again when another one has failed', async () => {
  // Never settles, so the tile is still loading when the attempt changes.
  const ask = vi.fn(() => new Promise<Response>(() => {}))
  vi.stubGlobal('fetch', ask)
  // Kept addresses outlive a test, so this tile has another one than the test before.
  const source = { url: 'https://tiles.test/vec/1/0/1', token: 'token' }
  const tile = (attempt: number) => <TileImage source={source} attempt={attempt} left={0} top={0} size={256} />
  const { rerender } = render(tile(0))
  await waitFor(() => expect(ask).toHaveBeenCalledTimes(1))
  rerender(tile(1))
  // A request starts a little after the effect; the pause gives a second one time to show.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(ask).toHaveBeenCalledTimes(1)
})
