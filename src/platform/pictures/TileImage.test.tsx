// @vitest-environment happy-dom
import { fireEvent, render, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { TileImage } from './TileImage.web'

test('a login page in place of a tile is not kept: the next attempt asks the server again', async () => {
  const ask = vi.fn(async () => new Response('<html>login</html>'))
  vi.stubGlobal('fetch', ask)
  const source = { url: 'https://tiles.test/vec/1/0/0', token: 'token' }
  const tile = (attempt: number) => <TileImage source={source} attempt={attempt} left={0} top={0} size={256} />
  const { container, rerender } = render(tile(0))
  const image = container.querySelector('img') as HTMLImageElement
  await waitFor(() => expect(image.src).toContain('data:'))
  fireEvent.error(image)
  rerender(tile(1))
  await waitFor(() => expect(ask).toHaveBeenCalledTimes(2))
})
