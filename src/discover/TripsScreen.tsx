/*
 * Draws the trips tab as one of four pages: a consent notice in browse mode, the trips of a
 * signed-in user, the guest page, or a bare top bar while the session is not known yet. For a
 * user, `MyTrips` brings together the loaded lists, the journey that ended on this phone and the
 * primary trip, and sorts them by one moment into waiting, active and ended trips. The primary
 * trip gets a card of its own above these lists. Active and ended trips pass through the same line
 * format, whose kind decides where a tap leads.
 */
import { router } from 'expo-router'
import { StyleSheet, Text, View } from 'react-native'
import { ConsentRequiredNotice } from '@/consent/ConsentNotices'
import { usePrivacyStore } from '@/consent/privacyStore'
import { formatEventWindow } from '@/events/eventFormats'
import { mergePending, type PendingRegistration } from '@/events/registration/pendingRegistrations'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useLiveJourney } from '@/explore/liveJourney'
import type { SignedInUser } from '@/session/authSession'
import { useAuthStore } from '@/session/authStore'
import { useSignedInUser } from '@/session/signedInUser'
import { openStageHub } from '@/stage/openStageHub'
import { useStageClock } from '@/stage/useStageClock'
import { HostEventLink } from '@/support/contact/hostEventEntries'
import { TutorialHintCard } from '@/support/tutorials/TutorialHintCard'
import { ClockNote } from '@/ui/ClockNote'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { usePull } from '@/ui/loading/usePull'
import { SignInAgainButton } from '@/ui/screen/SignInAgainButton'
import { AppScreen, EmptyState, palette, SectionTitle } from '@/ui/screenKit'
import { namesTime } from '@/ui/texts/beijingTime'
import { HomeHeader, HomeTopBar } from './home/HomeHeader'
import { PrimaryTripCard } from './home/PrimaryTripCard'
import { openActivity } from './openEvent'
import { GuestTrips } from './trips/GuestTrips'
import { NavigatorInvitations } from './trips/NavigatorInvitations'
import { CompactEventRow, EventRow, FoldedGroup } from './trips/TripRows'
import {
  activeHeading,
  activeTrips,
  endedTrips,
  pendingMeta,
  pendingStep,
  type TripLine,
  tripLine,
  withoutEnded,
} from './trips/tripLists'
import { useOnboardingPrompt } from './trips/useOnboardingPrompt'
import { useTripData } from './trips/useTripData'
import { usePrimaryTrip } from './usePrimaryTrip'

/** Everything that the user takes part in, with what comes next at the top. */
export function TripsScreen() {
  const isBrowsing = usePrivacyStore((state) => state.status === 'browse')
  // Until this is true, a missing user may only mean that the session has not been read. The top
  // bar alone is drawn then, so that somebody who is signed in does not see the guest page flash
  // by.
  const isHydrated = useAuthStore((state) => state.isHydrated)
  const user = useSignedInUser()
  // Browse mode is asked first, so a signed-in user without consent gets the notice too. The key
  // mounts the page anew when the account changes, and no component state of the former user is
  // carried over.
  if (user && !isBrowsing) return <MyTrips key={user.userId} user={user} />
  return (
    <AppScreen compactTop hideAuthButton>
      {isBrowsing ? <ConsentRequiredNotice what="行程" /> : isHydrated ? <GuestTrips /> : <HomeTopBar />}
    </AppScreen>
  )
}

function MyTrips({ user }: { user: SignedInUser }) {
  const { events, pending, activities: joined, missing } = useTripData(user)
  // The phone can know of an ending before the server does. `withoutEnded` applies it to the
  // joined activities, so that a trip just finished or given up is not offered as half way.
  const endedHere = useLiveJourney((state) => state.ended)
  const activities = withoutEnded(joined, endedHere)
  const hasEvents = useWorkbenchStore((state) => state.events.length > 0)
  const trip = usePrimaryTrip()
  // The active and the ended list and the lines made from them all go by this one moment, so that
  // no trip is sorted by one time and described by another.
  const now = useStageClock(() => false)
  const tasks = useWorkbenchStore((state) => state.stageTasksByEvent)
  // Called here and not in `TripsScreen`, so that it runs only for a signed-in user outside browse
  // mode.
  useOnboardingPrompt(user)

  const waiting = mergePending(pending.race, pending.explore)
  const active = activeTrips(trip, activities, now)
  // The lines keep the order and number of `active`. The heading and its count are taken from
  // `active` and the rows from `lines`, so nothing may be filtered out between the two.
  const lines = active.map((one) => tripLine(one, tasks, now))
  const ended = endedTrips(trip.groups.ended, activities, now).map((one) => tripLine(one, tasks, now))
  // Waiting registrations do not count here. For a user with one of them and nothing else this is
  // true, yet the empty state stays away because it checks `waiting` itself, and the waiting list
  // is drawn.
  const isNothing = !hasEvents && activities.length === 0
  const { primary, localActive } = trip
  const pull = usePull()

  // A missing list takes the place of the content only when there is nothing else to show;
  // otherwise an error of the events stands as a warning above the trips. The empty state needs
  // three things at once: no list missing, nothing joined and nothing waiting. The note that
  // nothing is coming up is for those who have joined something but have neither a primary nor an
  // active trip, so the two texts exclude each other.
  return (
    <AppScreen compactTop hideAuthButton {...pull}>
      <HomeHeader />
      {isNothing && missing ? (
        <NotLoaded {...missing} waiting="正在加载我的活动…" />
      ) : events.error ? (
        <>
          <Text style={styles.warning}>{events.error}</Text>
          <SignInAgainButton />
        </>
      ) : null}
      {!missing && isNothing && waiting.length === 0 ? (
        <>
          <EmptyState
            icon="flag-outline"
            title="还没有加入活动"
            body="加入活动后会显示在这里；如果你是活动组织者，后台会把你列为组织者。"
          />
          <TutorialHintCard placement="trips_empty" />
          <HostEventLink />
        </>
      ) : null}
      <NavigatorInvitations user={user} />
      {primary ? (
        <PrimaryTripCard key={primary.eventId} user={user} event={primary} isLocal={primary.eventId === localActive} />
      ) : null}
      {active.length > 0 ? (
        <View style={styles.list}>
          <SectionTitle title={activeHeading(active, primary !== null)} note={`${active.length} 场`} />
          <ClockNote by="beijing" at={lines.some(({ nextStep }) => namesTime(nextStep)) ? now : null} />
          {lines.map((line, index) => (
            <EventRow
              key={`${line.kind} ${line.id}`}
              {...line}
              position={index + 1}
              // Without activities there is nothing to tell races from.
              kind={activities.length > 0 ? line.kind : undefined}
              meta={[line.time, line.place].filter(Boolean).join(' · ')}
              onPress={() => openTrip(line)}
            />
          ))}
        </View>
      ) : null}
      {waiting.length > 0 ? <Waiting registrations={waiting} /> : null}
      {!isNothing && !primary && active.length === 0 ? (
        <Text style={styles.note}>近期没有要参加的活动。跑完的活动收在下面「已结束」里。</Text>
      ) : null}
      <Past ended={ended} archived={trip.groups.archived} />
      <Text style={styles.closing}>为探索而生 · 让每一次出行，都成为故事</Text>
    </AppScreen>
  )
}

/**
 * The kind is the label shown to the user and the switch at the same time. If the word 探索 were
 * changed in one place only, activities would be sent to the stage hub with an id that is not an
 * event's.
 */
const openTrip = ({ kind, id }: TripLine) => (kind === '探索' ? openActivity(id) : openStageHub(id))

/**
 * Races and activities are mixed here, so the key needs the kind next to the id. A tap leads to a
 * page about the event or activity and not to the stage hub, where an active race would lead.
 */
function Waiting({ registrations }: { registrations: PendingRegistration[] }) {
  return (
    <View style={styles.list}>
      <SectionTitle title="待审核" note={`${registrations.length} 个`} />
      {registrations.map((registration, index) => (
        <EventRow
          key={`${registration.kind} ${registration.id}`}
          title={registration.name}
          coverUrl={registration.coverUrl}
          position={index + 2}
          badge="待审核"
          meta={pendingMeta(registration)}
          nextStep={pendingStep(registration)}
          onPress={() =>
            // Also for staff, who see the event from inside: only its public page lets them withdraw.
            registration.kind === 'race'
              ? router.push({ pathname: '/event-detail', params: { eventId: registration.id } })
              : openActivity(registration.id)
          }
        />
      ))}
    </View>
  )
}

interface PastProps {
  ended: TripLine[]
  /**
   * Taken from what the hook returns, so that the type follows when the groups change shape.
   */
  archived: ReturnType<typeof usePrimaryTrip>['groups']['archived']
}

/**
 * Ended trips come as finished lines, archived ones as plain events whose time is formatted here.
 * An ended activity is marked 探索 before its next step; an ended race shows its next step, or its
 * place when there is none. Ended trips open as active ones do, while archived events go straight
 * to their results.
 */
const Past = ({ ended, archived }: PastProps) => (
  <>
    <FoldedGroup icon="flag-outline" title="已结束" count={ended.length}>
      {ended.map((line) => (
        <CompactEventRow
          key={`${line.kind} ${line.id}`}
          title={line.title}
          time={line.time}
          subtitle={line.kind === '探索' ? `探索 · ${line.nextStep}` : (line.nextStep ?? line.place)}
          status={line.badge}
          onPress={() => openTrip(line)}
        />
      ))}
    </FoldedGroup>
    <FoldedGroup icon="archive-outline" title="历史活动" count={archived.length}>
      {archived.map(({ eventId, name, startTime, endTime, location }) => (
        <CompactEventRow
          key={eventId}
          title={name}
          time={formatEventWindow(startTime, endTime)}
          subtitle={location}
          status="已归档 · 看成绩"
          onPress={() => router.push({ pathname: '/result-event', params: { eventId } })}
        />
      ))}
    </FoldedGroup>
  </>
)

const styles = StyleSheet.create({
  note: { fontSize: 13.5, lineHeight: 20, color: palette.textMuted },
  warning: { fontSize: 13.5, lineHeight: 20, color: palette.warningText },
  list: { gap: 10 },
  closing: { marginTop: 8, textAlign: 'center', fontSize: 12, lineHeight: 18, color: palette.textMuted },
})
