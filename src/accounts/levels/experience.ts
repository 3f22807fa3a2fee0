import { ofTable } from '@/server/readers'
import type { GlyphName } from '@/ui/Glyph'
import { beijingDate } from '@/ui/texts/beijingTime'
import { twoDigits } from '@/ui/texts/localTime'
import type { XpEvent } from './levelDetail'

// How points were earned, and how that is told.

const KIND_GLYPHS: Record<string, GlyphName> = {
  distance: 'navigate',
  stage_finish: 'flag',
  event_finish: 'trophy',
  story: 'book',
  story_featured: 'star',
  route_adopted: 'trail-sign',
  explore_route_finish: 'flag',
  explore_checkin: 'location',
  explore_task: 'camera',
  explore_route_full: 'checkmark-done',
  explore_new_city: 'business',
  explore_category_set: 'albums',
  explore_weekend_streak: 'calendar',
  explore_share: 'share-social',
}

export const xpKindIcon = (kind: string): GlyphName => ofTable(KIND_GLYPHS, kind) ?? 'sparkles'

/** "每公里 1 点，每天最多 300 点": the amount, and what else there is to say. */
export function splitRulePoints(points: string): { main: string; extra: string | null } {
  const [main = '', ...more] = points
    .split(/[，,]/)
    .map((piece) => piece.trim())
    .filter(Boolean)
  return { main, extra: more.length ? more.join('，') : null }
}

// Engines read all sorts of texts as a date, and not the same ones.
const timeOf = (iso: string): number => (/^\d{4}-\d{2}-\d{2}/.test(iso) ? Date.parse(iso) : Number.NaN)

/** The day in Beijing as "03月07日", whatever the phone's time zone. */
export function formatXpDate(iso: string): string {
  const time = timeOf(iso)
  if (Number.isNaN(time)) return ''
  const { month, day } = beijingDate(time)
  return `${twoDigits(month)}月${twoDigits(day)}日`
}

/** A route's own points carry no journey; they belong to the one that ended at the very moment they were given. */
const SAME_FINISH_MS = 2000

/** What one finished explore journey earned. */
export function journeyXp(events: XpEvent[], journey: { id: string; routeId: string; endedAt: string | null }): number {
  const endedAt = timeOf(journey.endedAt ?? '')
  const earnedBy = ({ refType, refId, occurredAt }: XpEvent) =>
    (refType === 'explore_journey' && refId === journey.id) ||
    (refType === 'explore_route' &&
      refId === journey.routeId &&
      Math.abs(timeOf(occurredAt) - endedAt) < SAME_FINISH_MS)
  return events.filter(earnedBy).reduce((sum, event) => sum + event.points, 0)
}
