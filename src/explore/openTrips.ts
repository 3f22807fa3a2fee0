import { type Question, RARELY_MS } from '@/server/answers'
import type { SignedInUser } from '@/session/authSession'
import { useSignedInUser } from '@/session/signedInUser'
import { useQuestion } from '@/ui/loading/useLoaded'
import type { Journeys } from './journey/journeysFile'
import type { ServerJourney } from './trip/serverJourney'
import { fetchMyJourneys } from './trip/tripApi'
import { useExploreTripStore } from './tripStore'

/** The journeys that the server has of the user. */
export const journeysOf = ({ userId, accessToken }: SignedInUser): Question<ServerJourney[]> => ({
  key: 'journeys',
  whose: userId,
  load: () => fetchMyJourneys(accessToken),
  everyMs: RARELY_MS,
})

/**
 * The journey that the server holds open though it was neither begun nor ended on this phone: it may be under way on
 * another one. Until it has ended, the server takes no other.
 */
export function openElsewhere(
  all: readonly ServerJourney[],
  { journey, refused }: Pick<Journeys, 'journey' | 'refused'>,
): ServerJourney | null {
  const own = [journey, ...refused.map((one) => one.journey)]
  const isOwn = ({ id, clientJourneyId }: ServerJourney) =>
    own.some((one) => one?.serverId === id || one?.clientJourneyId === clientJourneyId)
  return all.find((one) => one.status === 'active' && !isOwn(one)) ?? null
}

/** For a journey that is kept out (`isWaiting`): the one on another phone that has to end first. */
export function useOpenElsewhere(isWaiting: boolean): ServerJourney | null {
  const user = useSignedInUser()
  const { data } = useQuestion(user && isWaiting ? journeysOf(user) : null, '')
  const journey = useExploreTripStore((state) => state.journey)
  const refused = useExploreTripStore((state) => state.refused)
  return data && isWaiting ? openElsewhere(data, { journey, refused }) : null
}
