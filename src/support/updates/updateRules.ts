import type { AppChannel } from '@/server/buildFlags'
import { fieldsOf, isFields, listOf, numberOrNull, oneOf, parseJson, plainText, textOf } from '@/server/readers'

const DAY_MS = 86_400_000
export const RECHECK_INTERVAL_MS = DAY_MS
/** @public */
export const REMIND_INTERVAL_MS = 3 * DAY_MS
/** @public */
export const REMIND_MAX_TIMES = 3
const MOST_NOTES = 6

/** How often one version was offered. */
export interface PromptRecord {
  versionCode: number
  count: number
  lastShownAt: number
}

/** Where the app came from; "official" is the download page, or nobody knows. */
export type UpdateSource = 'official' | 'store'

/** @public */
export const STORE_INSTALLERS: readonly string[] = [
  'com.tencent.android.qqdownloader',
  'com.huawei.appmarket',
  'com.hihonor.appmarket',
  'com.xiaomi.market',
  'com.heytap.market',
  'com.oppo.market',
  'com.bbk.appstore',
]

export const resolveSource = (channel: AppChannel, installer: string | null): UpdateSource =>
  channel === 'store' || (installer !== null && STORE_INSTALLERS.includes(installer)) ? 'store' : 'official'

/** An app is only ever fetched over https. */
const securePage = (url: unknown): string => (/^https:\/\//i.test(plainText(url)) ? plainText(url) : '')

export function parseUpdateResult(body: unknown) {
  if (!isFields(body)) return null
  const { version_name, version_code, size_bytes, notes, published_at } = fieldsOf(body.latest)
  const versionCode = numberOrNull(version_code)
  const latest = versionCode !== null && {
    versionName: textOf(version_name),
    versionCode,
    sizeBytes: numberOrNull(size_bytes),
    notes: listOf(notes)
      .map((note) => textOf(note))
      .filter(Boolean)
      .slice(0, MOST_NOTES),
    publishedAt: textOf(published_at),
  }
  return {
    update: latest ? oneOf(body.update, ['remind', 'force'], 'none' as const) : 'none',
    latest: latest || null,
    /** Empty when the server names none that may be opened. */
    downloadPageUrl: securePage(body.download_page_url),
  }
}
export type UpdateResult = NonNullable<ReturnType<typeof parseUpdateResult>>
export type LatestVersion = NonNullable<UpdateResult['latest']>

/** Whether a check that nobody asked for may show the dialog. */
export function shouldPrompt(result: UpdateResult | null, record: PromptRecord | null, now: number): boolean {
  if (!result?.latest || result.update === 'none') return false
  if (result.update === 'force' || record?.versionCode !== result.latest.versionCode) return true
  // A clock that was set back must not silence it for years.
  const since = Math.abs(now - record.lastShownAt)
  return record.count < REMIND_MAX_TIMES && since >= REMIND_INTERVAL_MS
}

export const recordShown = (record: PromptRecord | null, versionCode: number, now: number): PromptRecord => ({
  versionCode,
  count: record?.versionCode === versionCode ? record.count + 1 : 1,
  lastShownAt: now,
})

export function parseRecord(text: string | null): PromptRecord | null {
  const fields = fieldsOf(parseJson(text))
  const versionCode = numberOrNull(fields.versionCode)
  const count = numberOrNull(fields.count)
  const lastShownAt = numberOrNull(fields.lastShownAt)
  return versionCode === null || count === null || lastShownAt === null ? null : { versionCode, count, lastShownAt }
}

export const sizeText = (bytes: number | null): string => (bytes ? `${(bytes / 1024 / 1024).toFixed(1)} MB` : '')
