/*
 * Searches two lists, races and explore activities, and merges the matches into one list of keyed
 * rows. `searchResults` does the matching, while `searchState` takes the number of matches and the
 * loading state of both lists and decides on spinner, failure and note. Both use `isForRaces`, so
 * the list that is searched and the one that is reported on stay the same.
 */
import { matchesQuery, raceTiming } from '@/events/eventGroups'
import type { PublicEvent } from '@/events/publicEvents'
import type { ExploreActivityCard } from '@/explore/catalogue/activityRecords'
import type { Loaded } from '@/ui/loading/useLoaded'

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

/**
 * A chosen theme rules races out even when the kind is 'race', which then leaves both lists empty.
 */
const isForRaces = ({ kind, theme }: Pick<Search, 'kind' | 'theme'>) => kind !== 'explore' && theme === null

/** What one can still take part in comes first, what is over last. */
export function searchResults(
  races: readonly PublicEvent[],
  activities: readonly ExploreActivityCard[],
  { query, kind, theme, now }: Search,
): SearchResult[] {
  const foundRaces = isForRaces({ kind, theme })
    ? races.filter(({ name, descriptionSummary, location, startLocation, endLocation }) =>
        matchesQuery([name, descriptionSummary, location, startLocation, endLocation], query),
      )
    : []
  const foundActivities =
    kind === 'race'
      ? []
      : activities.filter(
          ({ name, tagline, city, endPlace, activityType, activityTypeLabel }) =>
            (theme === null || activityType === theme) &&
            matchesQuery([name, tagline, city, endPlace, activityTypeLabel], query),
        )
  // The filter runs before the map, so positions start again at 0 for the races that are over.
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

type Half = Pick<Loaded<unknown>, 'data' | 'error' | 'isLoading'>

/** How it stands with the halves of the catalogue that are searched, and the line above what was found in them. */
export function searchState(
  { races, explore }: { races: Half; explore: Half },
  search: Pick<Search, 'kind' | 'theme'>,
  found: number,
): { isLoading: boolean; failure: string | null; note: string | null } {
  const searched = [
    ...(isForRaces(search) ? [{ ...races, withoutIt: '赛事加载失败，只显示探索活动' }] : []),
    ...(search.kind === 'race' ? [] : [{ ...explore, withoutIt: '探索活动加载失败，只显示赛事' }]),
  ]
  // A list that has data counts as present, even if a later reload failed or is still running.
  const missing = searched.filter(({ data }) => data === null)
  const [failed] = missing.filter(({ error }) => error !== null)
  const isLoading = missing.some((half) => half.isLoading)
  const failure = failed?.error ?? null
  // With a failure and 0 matches the note stays null, since the failure itself has to be shown.
  if (isLoading || (failed && found === 0)) return { isLoading, failure, note: null }
  // For example, with races failed and 4 activities found, the note says that only activities are
  // shown, not "4 个结果".
  return { isLoading, failure, note: failed?.withoutIt ?? `${found} 个结果` }
}
