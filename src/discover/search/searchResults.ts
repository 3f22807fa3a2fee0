import { matchesQuery, raceTiming } from '@/events/eventGroups'
import type { PublicEvent } from '@/events/publicEvents'
import type { ExploreActivityCard } from '@/explore/catalogue/activityRecords'

export type SearchKind = 'all' | 'explore' | 'race'

interface Search {
  query: string
  kind: SearchKind
  /** The kind of activity that is wanted; no race has one. */
  theme: string | null
  now: number
}

export type SearchResult =
  { key: string; race: PublicEvent; position: number } | { key: string; activity: ExploreActivityCard }

/** What one can still take part in comes first, what is over last. */
export function searchResults(
  races: readonly PublicEvent[],
  activities: readonly ExploreActivityCard[],
  { query, kind, theme, now }: Search,
): SearchResult[] {
  const foundRaces =
    kind === 'explore' || theme !== null
      ? []
      : races.filter(({ name, descriptionSummary, location, startLocation, endLocation }) =>
          matchesQuery([name, descriptionSummary, location, startLocation, endLocation], query),
        )
  const foundActivities =
    kind === 'race'
      ? []
      : activities.filter(
          ({ name, tagline, city, endPlace, activityType, activityTypeLabel }) =>
            (theme === null || activityType === theme) &&
            matchesQuery([name, tagline, city, endPlace, activityTypeLabel], query),
        )
  const rows = (over: boolean) =>
    foundRaces
      .filter((race) => (raceTiming(race, now).phase === 'ended') === over)
      .map((race, position) => ({ key: `race-${race.eventId}`, race, position }))
  return [
    ...rows(false),
    ...foundActivities.map((activity) => ({ key: `explore-${activity.id}`, activity })),
    ...rows(true),
  ]
}
