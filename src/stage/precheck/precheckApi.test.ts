// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { isNetworkRequestError } from '@/server/apiRequest'
import { devServer } from '../../../test/devServer'
import { collectPrecheck, reportPrecheck } from './precheckApi'

// The flag tells whether the refusal must surface as a network error. 408 and 500 judge nothing
// about the phone, while 422 is a real refusal whose words have to reach the driver.
test.each([
  [408, true],
  [500, true],
  [422, false],
])("a %i to the phone's report leaves the verdict to the phone: %s", async (status, isLeft) => {
  const { state, moods } = devServer()
  const accessToken = state.accounts.issueTokens(state.accounts.byId('user-linyuan') as never).access_token
  const seen = { roadbookCached: true, pendingPoints: 0, pendingNodePasses: 0, lastFixAt: null, lastAccuracyM: null }
  const report = await collectPrecheck(seen)
  moods.refuse(status, { path: '/precheck', detail: '这台手机不能发车。' })
  // The rejection is turned into a value, so calm() runs before the expectations can fail.
  const error = await reportPrecheck({ accessToken, trackId: 'track-1', report }).catch((refusal) => refusal)
  moods.calm()
  expect(isNetworkRequestError(error)).toBe(isLeft)
  if (!isLeft) expect(error.message).toBe('这台手机不能发车。')
})
