import { numberOrNull } from '@/server/readers'
import { formatCount } from '@/ui/texts/counts'
import type { InstrumentTone } from '../../instrumentPalette'

/** Uploads that are older than this say nothing about the network any more. @public */
export const OFFLINE_AFTER_MS = 30_000
/** Fewer points than this are on their way all the time. */
const BACKLOG_POINTS = 100
/** The rows that the sizes of the figures were made for. */
const REFERENCE_ROW = 125

/** A heading as the instruments show it. */
export const courseText = (degrees: number | null): string => (degrees === null ? '---°' : `${Math.round(degrees)}°`)

/** A speed with one decimal. */
export const formatSpeedKph = (speed: number | null | undefined): string => {
  const value = numberOrNull(speed)
  return value === null ? '--' : Math.max(0, value).toFixed(1)
}

/** From this height on, as on a tablet, a row has two lines: each figure has the whole width. */
const TALL_ROW = 200

export const isTallRow = (rowHeight: number): boolean => rowHeight >= TALL_ROW

/** On a lying phone with banners: there is room for one line alone. */
export const isLowRow = (rowHeight: number): boolean => rowHeight > 0 && rowHeight < 66

/** A size for rows as high as the reference, made smaller for lower ones and up to twice as large for tall ones. */
export function fitToRow(rowHeight: number, base: number, floor: number): number {
  if (rowHeight === 0) return base
  if (isTallRow(rowHeight)) return base * Math.min(2, (1.1 * rowHeight) / TALL_ROW)
  return Math.min(base, Math.max(floor, (base * rowHeight) / REFERENCE_ROW))
}

interface SpeedLimitQuestion {
  speedKph: number | null
  limitKph: number | null
  stageMaxKph: number | null
  inZone: boolean
  zoneLabel: string | null
}

export function describeSpeedLimit(at: SpeedLimitQuestion) {
  const limit = numberOrNull(at.limitKph)
  if (limit === null || limit <= 0) return null
  const speed = numberOrNull(at.speedKph)
  const max = at.stageMaxKph !== null && at.stageMaxKph > 0 ? at.stageMaxKph : null
  const isStrict = at.inZone && (max === null || limit < max)
  const zone = at.zoneLabel ?? '区间'
  const ofStage = isStrict && max !== null ? `全程上限 ${Math.round(max)}` : null
  const overBy = speed !== null && speed > limit ? Math.max(0.1, Math.round((speed - limit) * 10) / 10) : null
  const over = overBy === null ? null : `超速 +${overBy.toFixed(1)}`
  return {
    head: isStrict ? `${zone} 限速` : at.inZone ? `${zone} · 全程上限` : '全程上限',
    value: Math.round(limit),
    sub: [over, ofStage].filter((text) => text !== null).join(' · ') || null,
    /** km/h above the limit. */
    overBy,
  }
}

export type SpeedLimitText = NonNullable<ReturnType<typeof describeSpeedLimit>>

export interface SyncBadge {
  label: string
  tone: Extract<InstrumentTone, 'ok' | 'muted' | 'warn'>
}

interface Uploads {
  uploadEnabled: boolean
  pointsQueued: number
  lastUploadAt: number | null
  /** How the latest try went, which may have come after `lastUploadAt`. */
  lastUploadResult?: { ok: boolean } | null
  /** The points wait until the driver has said whether another phone's run is this one, also where the server has a copy. */
  isAsked?: boolean
  now: number
}

/** What the crew may want to know of the upload; nothing while all is as usual. */
export function describeSyncBadge(uploads: Uploads): SyncBadge | null {
  const { uploadEnabled, pointsQueued, lastUploadAt, lastUploadResult, isAsked, now } = uploads
  const count = () => formatCount(pointsQueued)
  const isBehind = pointsQueued >= BACKLOG_POINTS
  if (!uploadEnabled) return { label: `本机记录 · ${count()} 点`, tone: 'muted' }
  if (isAsked) return { label: '待回答', tone: 'muted' }
  if (lastUploadAt !== null && now - lastUploadAt <= OFFLINE_AFTER_MS) {
    if (isBehind) return { label: `补传中 · ${count()} 点`, tone: 'muted' }
    return lastUploadResult?.ok === false ? null : { label: '已同步', tone: 'ok' }
  }
  return isBehind ? { label: `离线 · 已存 ${count()} 点`, tone: 'warn' } : null
}
