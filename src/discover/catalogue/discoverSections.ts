import { groupRaces, type Race, type RaceTiming, raceTiming } from '@/events/eventGroups'
import type { PublicEvent } from '@/events/publicEvents'
import type { ExploreActivityCard } from '@/explore/catalogue/activityRecords'
import { timeOf } from '@/ui/texts/localTime'

// What the discover tab shows where.

export type SoonEntry =
  | { kind: 'race'; race: PublicEvent; timing: RaceTiming }
  | { kind: 'explore'; activity: ExploreActivityCard; timing: RaceTiming }

const MIN_FOR_THEMES = 3

export const citiesOf = (activities: readonly ExploreActivityCard[]): string[] => [
  ...new Set(activities.flatMap(({ city }) => city ?? [])),
]

/** A city that has vanished from the catalogue hides nothing. */
export const chosenCity = (cities: readonly string[], city: string | null): string | null =>
  cities.length > 1 && city !== null && cities.includes(city) ? city : null

export function discoverSections(
  races: readonly PublicEvent[],
  activities: readonly ExploreActivityCard[],
  { city, now }: { city: string | null; now: number },
) {
  const inCity = activities.filter((activity) => city === null || activity.city === city)
  const timed = inCity.map((activity) => ({ activity, timing: raceTiming(activity, now) }))
  const { soon, others } = groupRaces(races, now)
  const entries: SoonEntry[] = [
    ...soon.map((race) => ({ kind: 'race' as const, race, timing: raceTiming(race, now) })),
    ...timed
      .filter(({ timing }) => timing.phase === 'registering')
      .map((entry) => ({ kind: 'explore' as const, ...entry })),
  ]
  const themes = new Map<string, ExploreActivityCard>()
  for (const activity of activities) {
    const { activityType: type } = activity
    if (type && !themes.has(type)) themes.set(type, activity)
  }
  const isChoice = activities.length >= MIN_FOR_THEMES && themes.size > 1
  return {
    /** What one can still sign up for, by the date that matters next. */
    soon: entries
      .map((entry) => ({ entry, date: nextDate(entry) }))
      .sort((a, b) => a.date - b.date)
      .map(({ entry }) => entry),
    /** Activities that one can begin whenever one likes. */
    anytime: timed.filter(({ timing }) => timing.phase !== 'registering').map(({ activity }) => activity),
    /** An activity of each kind; none while there is too little to choose from. */
    themes: isChoice ? [...themes.values()] : [],
    /** Races that go on or are over. */
    races: others,
  }
}
export type DiscoverSections = ReturnType<typeof discoverSections>

function nextDate(entry: SoonEntry): number {
  const { registrationEndTime, startTime }: Race = entry.kind === 'race' ? entry.race : entry.activity
  const date = entry.timing.phase === 'registering' ? registrationEndTime || startTime : startTime
  return timeOf(date) || Number.MAX_VALUE
}
