import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hasUnsaved, untilSaved } from './unsaved'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('what finds no room is tried again until it is there, and is told of meanwhile', async () => {
  let isFull = true
  const disk: string[] = []
  const write = (text: string) => async () => {
    if (isFull) throw new Error('no space left')
    disk.push(text)
  }
  const [story, draft] = [untilSaved(), untilSaved()]
  await story.save(write('a story'))
  await story.save(write('a longer story'))
  await draft.save(write('a draft'))
  expect(hasUnsaved()).toBe(true)
  draft.giveUp()
  await vi.advanceTimersByTimeAsync(60_000)
  isFull = false
  await vi.advanceTimersByTimeAsync(10_000)
  expect([hasUnsaved(), disk]).toEqual([false, ['a longer story']])
})
