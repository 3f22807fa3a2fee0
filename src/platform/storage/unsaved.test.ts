/*
 * Checks under fake timers that a failed write is repeated until it succeeds, and that typed words
 * are saved after a pause or on leaving the app. The mocked app state hands its listener to the
 * tests, which call it themselves.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hasUnsaved, untilSaved } from './unsaved'

/**
 * Hoisted, because the mock below runs while the imports load, and the module under test
 * subscribes right then.
 */
const phone = vi.hoisted(() => ({ turnToAnotherApp: () => {} }))
vi.mock('../appState', () => ({
  onAppStateChange: (listener: () => void) => {
    phone.turnToAnotherApp = listener
  },
}))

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
  // Six tries fail here; the seventh, at 70 seconds, finds room.
  await vi.advanceTimersByTimeAsync(60_000)
  isFull = false
  await vi.advanceTimersByTimeAsync(10_000)
  expect([hasUnsaved(), disk]).toEqual([false, ['a longer story']])
})

test('what is being typed is saved once the user stops, or at once when they turn to another app', async () => {
  const disk: string[] = []
  const story = untilSaved()
  const type = (text: string) => story.soon(() => void story.save(async () => disk.push(text)))
  type('a')
  await vi.advanceTimersByTimeAsync(400)
  type('a story')
  await vi.advanceTimersByTimeAsync(400)
  expect(disk).toEqual([])
  await vi.advanceTimersByTimeAsync(100)
  expect(disk).toEqual(['a story'])
  type('a longer story')
  phone.turnToAnotherApp()
  // No timer has run: the write begins within the listener's own call.
  expect(disk).toEqual(['a story', 'a longer story'])
  await vi.advanceTimersByTimeAsync(60_000)
  // Saving cleared the typing timer, so no second copy follows.
  expect(disk).toHaveLength(2)
})
