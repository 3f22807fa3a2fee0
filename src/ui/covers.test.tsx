// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { EventCover } from './covers'

/** Pictures that are being loaded, by address, with what their end sets off. */
const loading = new Map<string, { onload: () => void; onerror: () => void }>()

/**
 * Replaces the browser's `Image`, so that nothing is fetched and a test decides when a load fails.
 */
class LoadingPicture {
  onload = () => {}
  onerror = () => {}
  set src(address: string) {
    // Stores the object itself, so handlers that are set after the address are found too.
    loading.set(address, this)
  }
}

beforeEach(() => vi.stubGlobal('Image', LoadingPicture))
afterEach(cleanup)

const picture = (container: HTMLElement) => container.querySelector('img')?.getAttribute('src') ?? ''

/**
 * Part of the file name is enough, whatever the bundler makes of the rest of the address.
 */
const MOTORCYCLE = /home-motorcycle-scenic/
const DESERT = /home-desert-offroad/

test.each([
  [0, MOTORCYCLE],
  [1, DESERT],
  [2, MOTORCYCLE],
  [-1, DESERT],
])('without a cover, item %i shows a picture of its own', (index, expected) => {
  // A missing address and an empty one must both lead to the built-in picture. For −1 the index is
  // made positive first: 1 % 2 picks the second.
  const { container, rerender } = render(<EventCover fallbackIndex={index} />)
  expect(picture(container)).toMatch(expected)
  rerender(<EventCover coverImageUrl="" fallbackIndex={index} />)
  expect(picture(container)).toMatch(expected)
})

test('a cover that fails to load is replaced, and each new address is tried again', () => {
  const { container, rerender } = render(<EventCover coverImageUrl="https://a.example/1.jpg" fallbackIndex={1} />)
  // `act` lets the state change reach the page before the next check.
  const fail = (address: string) => act(() => loading.get(address)?.onerror())
  expect(picture(container)).toBe('https://a.example/1.jpg')
  fail('https://a.example/1.jpg')
  expect(picture(container)).toMatch(DESERT)

  rerender(<EventCover coverImageUrl="https://a.example/2.jpg" fallbackIndex={1} />)
  expect(picture(container)).toBe('https://a.example/2.jpg')
  // Only the latest address has its failure remembered, so going back to the first one tries it
  // anew.
  rerender(<EventCover coverImageUrl="https://a.example/1.jpg" fallbackIndex={1} />)
  expect(picture(container)).toBe('https://a.example/1.jpg')
})
