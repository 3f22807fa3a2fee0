import { useEffect, useRef, useState } from 'react'
import { fetchLevel } from '@/accounts/growth/growthApi'
import { journeyXp } from '@/accounts/levels/experience'
import { RARELY_MS } from '@/server/answers'
import type { SignedInUser } from '@/session/authSession'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { openTab } from '@/ui/screen/openTab'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { useEndOfFlow } from '@/ui/screen/useEndOfFlow'
import { AppScreen, EmptyState, PrimaryButton } from '@/ui/screenKit'
import type { LocalJourney } from '../journey/localJourney'
import { useExplorePhotoStore } from '../photos/explorePhotoStore'
import type { ServerJourney } from '../trip/serverJourney'
import { fetchJourney, fetchTrip } from '../trip/tripApi'
import { useExploreTripStore } from '../tripStore'
import { useOwnTrips } from '../useStoredTrips'
import { type FinishedJourney, ofPhone, ofServer, photosOf } from './journeyResult'
import { findOwn, idOf, isCalled } from './ownRecords'
import { ResultPage } from './ResultPage'

interface ExploreResultScreenProps {
  /** An earlier journey on the server; the phone's own one without it. */
  journeyId?: string
  routeId?: string
}

/** What a finished journey came to. */
export const ExploreResultScreen = ({ journeyId, routeId }: ExploreResultScreenProps) => (
  <SignedInOnly notice="登录后可以查看探索成绩。">
    {(user) => <Source journeyId={journeyId} routeId={routeId} user={user} />}
  </SignedInOnly>
)

function Source({ journeyId, routeId, user }: ExploreResultScreenProps & { user: SignedInUser }) {
  const isRead = useOwnTrips(user.userId)
  const own = useExploreTripStore((state) => state.journey)
  const openedFor = useOpenedFor(own)
  const shownId = journeyId ?? openedFor
  if (!isRead) return <AppScreen hideAuthButton />
  if (!shownId || (own && isCalled(shownId)({ journey: own }))) return <OwnResult user={user} />
  return <EarlierResult key={shownId} journeyId={shownId} routeId={routeId} user={user} />
}

/** What a page without an id is about: the latest journey, and still that one when the user goes on with another. */
function useOpenedFor(latest: LocalJourney | null): string | null {
  const opened = useRef<LocalJourney | null>(null)
  const isSame = opened.current?.clientJourneyId === latest?.clientJourneyId
  if (latest?.finish && (opened.current === null || isSame)) opened.current = latest
  return opened.current && idOf({ journey: opened.current })
}

const SEND_EVERY_MS = 30_000

const JOURNEY = ['/explore-start', '/explore-approach', '/explore-trip'] as const

/** The phone's own journey: an estimate, until everything is sent and the server has counted. */
function OwnResult({ user }: { user: SignedInUser }) {
  const trip = useExploreTripStore((state) => state.trip)
  const journey = useExploreTripStore((state) => state.journey)
  const server = useExploreTripStore((state) => state.server)
  const finished = trip && journey && ofPhone(trip, journey, server)
  useLaterDecisions(journey, user)
  useEndOfFlow(finished !== null, JOURNEY)
  const isPending = finished !== null && finished.pending.total > 0
  const isRefused = typeof journey?.refusal === 'string'
  useEffect(() => {
    const { flush } = useExploreTripStore.getState()
    void flush()
    if (!isPending) return
    // What the server refuses as a whole waits its time, also while its page is open.
    const timer = setInterval(() => void flush({ isTimed: isRefused }), SEND_EVERY_MS)
    return () => clearInterval(timer)
  }, [isPending, isRefused])
  return finished ? <Result journey={finished} user={user} /> : <NoResult />
}

/** Check-ins may be decided on, and ranks become final, long after everything was sent. What is known stays till then. */
function useLaterDecisions(journey: LocalJourney | null, { accessToken }: SignedInUser): void {
  const id = journey?.finish?.synced ? journey.serverId : null
  useLoaded(id && `own journey ${id}`, () => fetchJourney(id ?? '', accessToken), '', {
    everyMs: RARELY_MS,
    show: (record) => useExploreTripStore.getState().hear(record),
  })
}

/** A link may name the journey alone; its route is found by it. */
async function loadEarlier(journeyId: string, routeId: string | undefined, { userId, accessToken }: SignedInUser) {
  const own = await findOwn(userId, journeyId)
  if (own) return own
  const asked = fetchJourney(journeyId, accessToken)
  const [journey, trip] = await Promise.all([
    asked,
    fetchTrip(routeId ?? (await asked).routeId, accessToken, journeyId),
  ])
  return ofServer(trip, journey)
}

type EarlierResultProps = { journeyId: string; routeId?: string; user: SignedInUser }

function EarlierResult({ journeyId, routeId, user }: EarlierResultProps) {
  // While the page is open the server may take the journey after all, and then has an id of its own for it.
  const refused = useExploreTripStore((state) => state.refused.find(isCalled(journeyId))?.journey)
  const [id, setId] = useState(journeyId)
  if (refused?.serverId && refused.serverId !== id) setId(refused.serverId)
  const loaded = useLoaded(
    // Asked anew when the server begins to take it, and when it has all of it.
    `journey ${id} ${refused ? (refused.refusal ?? 'arrives') : ''}`,
    () => loadEarlier(id, routeId, user),
    '成绩暂时取不到，请稍后再试',
    { everyMs: RARELY_MS },
  )
  if (loaded.data) return <Result journey={loaded.data} user={user} />
  return (
    <AppScreen hideAuthButton compactTop>
      <PageTopBar />
      <NotLoaded title="还没有成绩" waiting="正在读取这段旅程的成绩…" {...loaded} />
    </AppScreen>
  )
}

const NoResult = () => (
  <AppScreen hideAuthButton compactTop>
    <PageTopBar />
    <EmptyState
      icon="ribbon-outline"
      title="还没有成绩"
      body="走完一段探索路线后，成绩会在这里。"
      action={<PrimaryButton label="去发现页" icon="compass-outline" onPress={() => openTab('discover')} />}
    />
  </AppScreen>
)

function Result({ journey, user }: { journey: FinishedJourney; user: SignedInUser }) {
  const xp = useJourneyXp(journey.server, user)
  const records = useExplorePhotoStore((state) => (state.userId === user.userId ? state.records : null))
  return (
    <ResultPage journey={journey} xp={xp} photos={photosOf(journey, records ?? [])} accessToken={user.accessToken} />
  )
}

/** The experience that the journey has brought; 0 until that is known. */
function useJourneyXp(server: ServerJourney | null, { accessToken }: SignedInUser): number {
  const finished = server?.status === 'finished' ? server : null
  const loaded = useLoaded(
    finished && `journey xp ${finished.id} ${finished.endedAt}`,
    async () => (finished ? journeyXp((await fetchLevel(accessToken, { refresh: true })).events, finished) : 0),
    '',
    { everyMs: RARELY_MS },
  )
  return loaded.data ?? 0
}
