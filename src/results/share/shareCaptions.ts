import { fetchRecord } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'
import { confirmed } from '@/server/confirmed'
import { fieldsOf, numberOrNull, recordsOf, textOf } from '@/server/readers'

/** Stands in where the server's answer is missing: a batch can be asked for. */
export const NO_CAPTIONS: ShareCaptions = { captions: [], remainingToday: null, dailyLimit: null, available: true }

/** @public */
export function parseShareCaptions(body: unknown) {
  const record = fieldsOf(body)
  return {
    captions: recordsOf(record.captions)
      .map(({ style, text }) => ({ style: textOf(style), text: textOf(text) }))
      .filter(({ text }) => text.trim() !== ''),
    remainingToday: numberOrNull(record.remaining_today),
    dailyLimit: numberOrNull(record.daily_limit),
    /** False where the server offers none. */
    available: record.available !== false,
  }
}

/** Texts to post with a result, written by the server, so many batches a day. */
export type ShareCaptions = ReturnType<typeof parseShareCaptions>

export type ShareCaption = ShareCaptions['captions'][number]

/** @public */
export const captionUrl = (eventId: string, stageId?: string | null): string => {
  const query = stageId ? `?stage_id=${encodeURIComponent(stageId)}` : ''
  return `${appConfig.apiBaseUrl}/api/v1/mobile/events/${encodeURIComponent(eventId)}/share-captions${query}`
}

export const fetchLatestShareCaptions = (
  accessToken: string,
  eventId: string,
  stageId: string | null,
): Promise<ShareCaptions> =>
  fetchRecord('', {
    base: captionUrl(eventId, stageId),
    token: accessToken,
    read: parseShareCaptions,
    fallback: '配文加载失败，请稍后再试。',
  })

const WRITING_TIMEOUT_MS = 60_000

/** Each batch counts for the day, so one whose answer was lost is looked for: it differs from `before`, the last one. */
export const generateShareCaptions = (
  accessToken: string,
  eventId: string,
  stageId: string | null,
  before: ShareCaptions = NO_CAPTIONS,
): Promise<ShareCaptions> =>
  confirmed(
    () =>
      fetchRecord('', {
        base: captionUrl(eventId),
        method: 'POST',
        token: accessToken,
        body: { stage_id: stageId },
        timeoutMs: WRITING_TIMEOUT_MS,
        read: parseShareCaptions,
        fallback: '配文生成失败，请稍后再试。',
      }),
    async () => {
      const latest = await fetchLatestShareCaptions(accessToken, eventId, stageId)
      const isNew = JSON.stringify(latest.captions) !== JSON.stringify(before.captions)
      return isNew ? latest : null
    },
  )

export function quotaLine({ remainingToday }: ShareCaptions): string | null {
  if (remainingToday === null) return null
  return remainingToday > 0 ? `今天还能生成 ${remainingToday} 次` : '今天的次数用完了，明天再来'
}
