/*
 * Runs the store of seen results against a test server, with sign-in and stored keys in play. Each
 * test releases results, refreshes or marks, and then asks whether the event's last result counts
 * as new. The later tests hold an answer back or spoil it, to show that marks and users are not
 * mixed up by timing.
 */
import { beforeEach, expect, test } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
import { LINYUAN, SUHE, signIn } from '../../test/accounts'
import { devServer } from '../../test/devServer'
import { secrets } from '../../test/platform/secureStore'
import { isLastResultUnseen, unseenResultKeys } from './resultsHeadline'
import { useResultsSeenStore } from './resultsSeenStore'

const { state, moods } = devServer()
const EVENT = 'event-yadan'
const STAGE = 'stage-yadan-1'

/**
 * Taken once for all tests: reset sets only the data fields, so these functions stay valid.
 */
const { refresh, markSeen, reset } = useResultsSeenStore.getState()
const refreshNow = () => refresh(currentAccessToken() ?? '', signedInUserId() ?? '')
const isNew = () => {
  const { overview, seen } = useResultsSeenStore.getState()
  return isLastResultUnseen(overview, EVENT, seen)
}

beforeEach(async () => {
  state.reset()
  moods.calm()
  secrets.clear()
  reset()
  await signIn(SUHE)
})

test('what was out before the first look is not new; what comes later is, until it is seen', async () => {
  state.results.release(STAGE, 'preliminary')
  await refreshNow()
  // The first refresh finds a fresh list and stores all published keys as seen.
  expect(isNew()).toBe(false)

  state.results.release(STAGE, 'final')
  await refreshNow()
  expect(isNew()).toBe(true)
  markSeen(EVENT, STAGE)
  expect(isNew()).toBe(false)

  // This empties only the memory. The mark must come back from the stored list, which is cleared
  // only between tests.
  reset()
  await refreshNow()
  expect(isNew()).toBe(false)
})

test('a result that is opened before the list knows of it is not called new afterwards', async () => {
  await refreshNow()
  state.results.release(STAGE, 'final')
  // The overview was read before the release, so the first mark finds no key. markSeen then
  // refreshes and marks again, and as it returns no promise, the test has to poll.
  markSeen(EVENT, STAGE)
  await expect.poll(() => useResultsSeenStore.getState().overview.length).toBe(1)
  await expect.poll(isNew).toBe(false)
  await refreshNow()
  expect(isNew()).toBe(false)
})

test('a mark made while a refresh reads the list is kept', async () => {
  await refreshNow()
  state.results.release(STAGE, 'final')
  await refreshNow()
  const refreshing = refreshNow()
  // The mark falls between the start and the end of the refresh. It survives because the loaded
  // list is joined with the keys in memory instead of replacing them.
  markSeen(EVENT, STAGE)
  await refreshing
  expect(isNew()).toBe(false)
})

test('holds nothing of a user who has left, however late the answer comes', async () => {
  await signIn(LINYUAN)
  await refreshNow()
  expect(useResultsSeenStore.getState().overview.length).toBeGreaterThan(50)

  // The answer for the first user is held until the second has signed in and refreshed, so it
  // arrives last and must not overwrite the newer state.
  const answer = moods.hold()
  const late = refreshNow()
  await answer.arrived
  await signIn(SUHE)
  await refreshNow()
  answer.letGo()
  await late
  const { overview, seen, userId } = useResultsSeenStore.getState()
  expect(userId).toBe('user-suhe')
  expect(unseenResultKeys(overview, seen)).toEqual([])
  expect(overview).toEqual([])

  // The same race with a logout: the late answer must not put a user back into the emptied store.
  const lastAnswer = moods.hold()
  const later = refreshNow()
  await lastAnswer.arrived
  await useAuthStore.getState().logout()
  reset()
  lastAnswer.letGo()
  await later
  expect(useResultsSeenStore.getState().userId).toBeNull()
})

test('a page in place of the answer changes nothing', async () => {
  state.results.release(STAGE, 'final')
  await refreshNow()
  const before = useResultsSeenStore.getState()
  // refresh swallows the failure, so the await passes and the state has to equal the one before.
  moods.add({ kind: 'login-page' })
  await refreshNow()
  expect(useResultsSeenStore.getState()).toEqual(before)
})
