/*
 * Checks that a failed picture download rejects with words fit for the page, and that a missing
 * network reads differently from a server that can't draw. Moods are calmed before each sign-in,
 * so the trouble of one case doesn't reach the next.
 */
import { beforeEach, expect, test } from 'vitest'
import { currentAccessToken } from '@/session/signedInUser'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { loadJourneyCard } from './journeyCard'

const { moods } = devServer()

beforeEach(async () => {
  moods.calm()
  await signIn(LINYUAN)
})

test.each([
  ['no network', () => moods.unreachable(), '网络不通，联网后再试。'],
  ['a server in trouble', () => moods.refuse(500, { path: '/share-card' }), '分享图生成失败，请稍后再试。'],
])('%s is what the page says when the picture does not come', async (_, spoil, words) => {
  spoil()
  await expect(loadJourneyCard('j', currentAccessToken() ?? '')).rejects.toThrow(words)
})
