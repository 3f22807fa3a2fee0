/*
 * Checks that requests which carry a line are still waiting after 100 seconds without an answer,
 * and have ended by 200. The stubbed `fetch` settles only when its signal aborts.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { emptyDraft } from './routeDraft'
import { fetchMyTrackLine, fetchSubmission, planLine, submitDraft } from './submissionApi'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each([
  ['of a contribution', () => fetchSubmission('', 'c1')],
  ['that is sent', () => submitDraft('', emptyDraft())],
  ['between places', () => planLine('', 'drive', [])],
  ['of a journey', () => fetchMyTrackLine('', 't1')],
])('a line %s has the time that thousands of points take on a weak network', async (_, call) => {
  vi.useFakeTimers()
  vi.stubGlobal(
    'fetch',
    (_address: string, { signal }: { signal: AbortSignal }) =>
      new Promise((_resolve, reject) => signal.addEventListener('abort', reject)),
  )
  const outcome = vi.fn()
  // Either ending counts, so the test doesn't depend on how a timeout is reported.
  call().then(outcome, outcome)
  await vi.advanceTimersByTimeAsync(100_000)
  expect(outcome).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(100_000)
  expect(outcome).toHaveBeenCalled()
})
