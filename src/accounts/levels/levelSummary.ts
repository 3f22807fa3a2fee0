import { integerOrNull, isFields, numberOrNull, wordsOrNull } from '@/server/readers'
import { asSent } from '@/server/storedRecords'
import { formatCount } from '@/ui/texts/counts'

export function parseLevelSummary(value: unknown) {
  if (!isFields(value)) return null
  const level = integerOrNull(value.level)
  const name = wordsOrNull(value.name)
  if (level === null || level < 1 || name === null) return null
  return {
    level,
    name,
    xp: Math.max(0, integerOrNull(value.xp) ?? 0),
    /** Null at the top level. */
    nextLevel: integerOrNull(value.next_level),
    nextLevelName: wordsOrNull(value.next_level_name),
    nextLevelXp: integerOrNull(value.next_level_xp),
    xpToNext: integerOrNull(value.xp_to_next),
    /** How far through the current level, from 0 to 1. */
    progress: Math.min(1, Math.max(0, numberOrNull(value.progress) ?? 0)),
    iconUrl: wordsOrNull(value.icon_url),
    iconThumbUrl: wordsOrNull(value.icon_thumb_url),
    /** A route that the user contributed was adopted. */
    coBuilder: value.co_builder === true,
  }
}

/** The user's exploration level. The server counts the points and sets the level; the app only shows them. */
export type LevelSummary = NonNullable<ReturnType<typeof parseLevelSummary>>

/** The form that `parseLevelSummary` reads again, for caching. */
export const levelSummaryToRaw = (summary: LevelSummary | null) => summary && asSent(summary)

/** 1234.5 as "1,234". */
export const formatXp = (xp: number): string => formatCount(Math.trunc(xp))

/** The line under the level's name on the profile tab. */
export const describeLevelProgress = ({ xp, nextLevel, xpToNext }: LevelSummary): string =>
  nextLevel === null || xpToNext === null
    ? `探索值 ${formatXp(xp)} · 已满级`
    : `探索值 ${formatXp(xp)} · 离 Lv.${nextLevel} 还差 ${formatXp(xpToNext)}`
