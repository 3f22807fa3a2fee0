// @vitest-environment happy-dom
import { act, render } from '@testing-library/react'
import { expect, test } from 'vitest'
import { create, InFront } from './store'

const useFixes = create<{ count: number }>(() => ({ count: 0 }))
const drawn: number[] = []
const Page = () => {
  drawn.push(useFixes(({ count }) => count))
  return null
}

test('a page behind another one is not drawn with each change, and shows the latest when it comes to the front', () => {
  // One element is reused, so React skips the page on a rerender unless its context or its store
  // asks for a draw.
  const page = <Page />
  const at = (isInFront: boolean) => <InFront value={isInFront}>{page}</InFront>
  const { rerender } = render(at(true))
  act(() => useFixes.setState({ count: 1 }))
  rerender(at(false))
  // Counted after the move behind, because the changed context itself draws the page again.
  const before = drawn.length
  for (const count of [2, 3, 4]) act(() => useFixes.setState({ count }))
  expect(drawn.length).toBe(before)
  rerender(at(true))
  expect(drawn.at(-1)).toBe(4)
  // Back in front, the page must be subscribed to the real store again.
  act(() => useFixes.setState({ count: 5 }))
  expect(drawn.at(-1)).toBe(5)
})
