// @vitest-environment happy-dom
import { render } from '@testing-library/react'
import { View } from 'react-native'
import { expect, test, vi } from 'vitest'
import { useDragging } from './dragging'

const dragging = { onStart: vi.fn(), onMove: vi.fn(), onEnd: vi.fn() }
const Ground = () => <View {...useDragging(true, dragging)} role="img" />

/** A finger comes down, moves to the right by so much, and lifts. */
function touch(element: Element, byPx: number): void {
  // The drag follows the one pointer that began it, so all three events need the same id, and the
  // first must be primary.
  const at = (type: string, clientX: number) =>
    new PointerEvent(type, { bubbles: true, isPrimary: true, pointerId: 1, clientX })
  element.dispatchEvent(at('pointerdown', 100))
  // Moves and the end are heard on the window, the beginning on the element.
  window.dispatchEvent(at('pointermove', 100 + byPx))
  window.dispatchEvent(at('pointerup', 100 + byPx))
}

test('a finger that trembles taps; one that moves on drags', () => {
  const map = render(<Ground />).getByRole('img')
  // 4 pixels lie within the 6 that still count as a tap.
  touch(map, 4)
  expect(dragging.onStart).not.toHaveBeenCalled()
  touch(map, 20)
  expect(dragging.onStart).toHaveBeenCalledTimes(1)
  // The drag starts where the limit is passed, not where the finger came down: the single move to
  // 120 is itself the start, so its distance is 0.
  expect(dragging.onMove).toHaveBeenLastCalledWith(0, 0)
})
