import { cachePlace, type FilePlace } from '@/platform/storage/byteFiles'
import { deleteFile } from '@/platform/storage/files'
import { AnswerError, NetworkRequestError } from '@/server/apiRequest'
import { absoluteUrl } from '@/server/appConfig'
import { sentAgain } from '@/server/confirmed'
import { downloadFromServer } from '@/server/downloadFromServer'
import { fetchMobile } from '@/server/mobileApi'
import { fieldsOf, numberOrNull, textOrNull } from '@/server/readers'

// The picture of a result that the server draws.

export const SHARE_CARD_SIZES = [
  { key: 'portrait', label: '3:4', hint: '1080 × 1440', aspectRatio: 0.75 },
  { key: 'story', label: '9:16', hint: '1080 × 1920', aspectRatio: 0.5625 },
] as const

export type ShareCardSize = (typeof SHARE_CARD_SIZES)[number]['key']

export interface ShareCardWishes {
  stageId: string | null
  size: ShareCardSize
  /** With the user's nickname on it. */
  showName: boolean
}

/** Null without an address. */
export function parseShareCard(body: unknown) {
  const record = fieldsOf(body)
  const url = textOrNull(record.url)
  if (!url) return null
  return {
    url: absoluteUrl(url),
    requiresAuth: Boolean(record.requires_auth),
    width: numberOrNull(record.width) ?? 1080,
    height: numberOrNull(record.height) ?? 1440,
    fileName: textOrNull(record.file_name) ?? 'Ranvik成绩.png',
  }
}

/** @public */
export type ShareCard = NonNullable<ReturnType<typeof parseShareCard>>

/** @public */
export const requestShareCard = (
  accessToken: string,
  eventId: string,
  { stageId, size, showName }: ShareCardWishes,
): Promise<ShareCard> =>
  sentAgain(() =>
    fetchMobile(`/events/${encodeURIComponent(eventId)}/share-cards`, {
      method: 'POST',
      token: accessToken,
      body: { stage_id: stageId, size, show_name: showName },
      read: parseShareCard,
      fallback: '分享图生成失败，请稍后再试。',
    }),
  )

const DOWNLOAD_TIMEOUT_MS = 60_000
const DOWNLOAD_FAILED = '分享图下载失败，请稍后再试。'

let runs = 0
const newest = new Map<string, { run: number; place: FilePlace }>()

/**
 * Has the picture drawn and brings it onto the phone. Each run has a file of its own, so that one that was given up
 * never changes the picture in sight, and a picture that was shown before isn't taken for the new one.
 */
export async function makeShareCard(accessToken: string, eventId: string, wishes: ShareCardWishes): Promise<FilePlace> {
  runs += 1
  const run = runs
  const { stageId, size, showName } = wishes
  const ids = [eventId, stageId ?? 'event'].map(encodeURIComponent)
  const name = ['share-card', ...ids, size, showName ? '1' : '0'].join('-')
  const place = cachePlace(`${name}-${run}.png`)

  const card = await requestShareCard(accessToken, eventId, wishes)
  const status = await downloadFromServer(card.url, place, {
    timeoutMs: DOWNLOAD_TIMEOUT_MS,
    token: card.requiresAuth ? accessToken : null,
    pictureOnly: true,
  }).catch(() => {
    throw new NetworkRequestError(DOWNLOAD_FAILED)
  })
  if (status !== 200) throw new AnswerError(DOWNLOAD_FAILED, status)

  const other = newest.get(name)
  const isLate = other !== undefined && other.run > run
  if (!isLate) newest.set(name, { run, place })
  if (other) await deleteFile(isLate ? place : other.place).catch(() => {})
  return isLate ? other.place : place
}
