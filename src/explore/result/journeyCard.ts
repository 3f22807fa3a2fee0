import { cachePlace, type FilePlace } from '@/platform/storage/byteFiles'
import { AnswerError, NetworkRequestError } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'
import { downloadFromServer } from '@/server/downloadFromServer'

export const CARD_FAILED = '分享图生成失败，请稍后再试。'
const TIMEOUT_MS = 30_000

/** The journey's picture. The server draws it anew each time. */
export async function loadJourneyCard(journeyId: string, accessToken: string): Promise<FilePlace> {
  const id = encodeURIComponent(journeyId)
  const place = cachePlace(`explore-share-${id}.png`)
  const url = `${appConfig.exploreApiBaseUrl}/api/explore/v1/me/journeys/${id}/share-card`
  const wishes = { timeoutMs: TIMEOUT_MS, token: accessToken, pictureOnly: true }
  // Only the server itself can fail to draw it; a page on the way that wants a sign-in counts as no network.
  const status = await downloadFromServer(url, place, wishes).catch(() => {
    throw new NetworkRequestError()
  })
  if (status !== 200) throw new AnswerError(CARD_FAILED, status)
  return place
}
