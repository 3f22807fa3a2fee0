// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { comeBack } from '../../../test/expoRouter'
import { useNews } from './useNews'

test('what was new stays marked when a later answer takes it for seen, until the page is left', async () => {
  const { result, rerender } = renderHook(({ answer }) => useNews(answer, (unread) => unread), {
    initialProps: { answer: ['a'] },
  })
  // An empty answer adds no ids and removes none, so 'a' stays; the next one appends 'b' behind
  // it.
  rerender({ answer: [] })
  expect(result.current).toEqual(['a'])
  rerender({ answer: ['b'] })
  expect(result.current).toEqual(['a', 'b'])
  // Leaving the page runs the cleanup that empties the list, and the empty answer afterwards adds
  // nothing.
  comeBack()
  rerender({ answer: [] })
  expect(result.current).toEqual([])
})
