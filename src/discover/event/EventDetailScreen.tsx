/*
 * Loads one race and shows its page, with a bar for taking part that stands beside the scrolling
 * body rather than in it. The loaded answer passes through the registration hook, and both body
 * and bar draw what that hook returns. The bar reports a changed registration through the same
 * hook, so the two parts share one event. Until there is an event, the body explains why and the
 * bar is absent.
 */
import { StyleSheet, Text, View } from 'react-native'
import { compactSpan } from '@/events/eventFormats'
import { type RaceTiming, raceTiming } from '@/events/eventGroups'
import { type PublicEventDetail, publicEventOf } from '@/events/publicEvents'
import { RegistrationActionBar } from '@/events/registration/RegistrationActionBar'
import type { Registration } from '@/events/registration/registration'
import { useRegistrationChange } from '@/events/registration/useRegistrationChange'
import { useMyEvents } from '@/events/useMyEvents'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { now } from '@/platform/clock'
import type { SignedInUser } from '@/session/authSession'
import { useSignedInUser } from '@/session/signedInUser'
import { RaceIntro } from '@/stage/introduction/RaceIntro'
import { openStageHub } from '@/stage/openStageHub'
import { HostEventInvitation } from '@/support/contact/hostEventEntries'
import { DetailBody, DetailHero, DetailTitle, detailStyles } from '@/ui/detailKit'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useQuestion } from '@/ui/loading/useLoaded'
import { useGoBack } from '@/ui/screen/goBack'
import { NavigatorInvitations } from '../trips/NavigatorInvitations'

/** The public page of a race, where one signs up for it. `invite` is the code that led here. */
export function EventDetailScreen({ eventId, invite }: { eventId?: string; invite?: string }) {
  const goBack = useGoBack('discover')
  const user = useSignedInUser()
  // Without an id there is nothing to ask; the body then shows its own text instead of the loading
  // or failure notice. The user is part of the question, as the event carries that user's
  // registration.
  const loaded = useQuestion(eventId ? publicEventOf(eventId, user) : null, '赛事详情加载失败，请稍后重试。')
  // Draw `shown` below, not the answer inside `loaded`: `onChanged` belongs to `shown`, and the
  // bar calls it with the new registration or null.
  const { shown: event, onChanged } = useRegistrationChange(loaded)

  // Once the user has joined, their own events are asked for: the list of trips and all that leads to the event show those.
  useMyEvents(event?.registration?.state === 'joined' ? user : null)

  // The order of the cases matters: an event at hand wins, then the missing id, and whatever
  // remains is a question not answered yet or failed.
  return (
    <View style={detailStyles.root}>
      <DetailBody>
        <DetailHero imageUrl={event?.coverImageUrl} onBack={goBack} />
        {event ? (
          <EventPage event={event} user={user} />
        ) : !eventId ? (
          <Text style={detailStyles.error}>没有指定赛事。</Text>
        ) : (
          <View style={styles.failed}>
            <NotLoaded {...loaded} />
          </View>
        )}
      </DetailBody>
      {event ? <TakingPart event={event} invite={invite} onChanged={onChanged} /> : null}
    </View>
  )
}

/**
 * The empty View beside the invitations is there for the gap, which React Native puts between
 * children. While the invitations draw nothing, the View is alone and adds no space; once they
 * draw something, they stand 14 below the title.
 */
function EventPage({ event, user }: { event: PublicEventDetail; user: SignedInUser | null }) {
  const { isDemo, name, descriptionSummary } = event
  return (
    <>
      <DetailTitle
        kicker={`${isDemo ? '演示 · ' : ''}赛事 · ${raceTiming(event, now()).label}`}
        kickerTone="race"
        title={name}
        subtitle={descriptionSummary ?? undefined}
      />
      {/* The notice of an invitation leads here, where the navigator would else sign up with a car of their own. */}
      <View style={styles.invitations}>
        <View />
        {user ? <NavigatorInvitations user={user} to={event.eventId} /> : null}
      </View>
      <RaceIntro event={event} />
      <HostEventInvitation />
    </>
  )
}

/**
 * The record is keyed by every phase of a race, so the type checker demands a text here when a
 * phase is added.
 */
const WITHOUT_REGISTRATION: Record<RaceTiming['phase'], { title: string; body: string }> = {
  ended: { title: '赛事已结束', body: '感谢关注，下一场见' },
  ongoing: { title: '赛事进行中', body: '报名已截止' },
  registering: { title: '报名请联系组织方', body: 'App 内报名即将开放' },
  upcoming: { title: '报名请联系组织方', body: 'App 内报名即将开放' },
}

interface TakingPartProps {
  event: PublicEventDetail
  invite?: string
  onChanged: (registration: Registration | null) => void
}

/**
 * The subtitle joins only the parts that exist: a span without a location gets no trailing dot,
 * and with neither the bar receives null. The invite code is left out of the page's params when
 * there is none.
 */
function TakingPart({ event, invite, onChanged }: TakingPartProps) {
  const { eventId, name, startTime, endTime, location, groups, isDemo, registration } = event
  const openTrip = () => openStageHub(eventId, 'stages')
  // Membership is read from the user's own events, separately from the registration, and decides
  // which fallback the bar gets. The selector yields a boolean, so other changes to the list do
  // not redraw the bar.
  const isMember = useWorkbenchStore((state) => state.events.some((one) => one.eventId === eventId))
  return (
    <RegistrationActionBar
      kind="race"
      targetId={eventId}
      title={name}
      subtitle={[compactSpan(startTime, endTime), location].filter(Boolean).join(' · ') || null}
      groups={groups.map(({ groupName }) => groupName)}
      demo={isDemo}
      inviteCode={invite}
      registration={registration}
      page={{ pathname: '/event-detail', params: invite ? { eventId, invite } : { eventId } }}
      fallback={
        isMember
          ? {
              title: '你已加入这场赛事',
              body: '赛段、成绩、排名都在赛事主页',
              action: { label: '查看行程', onPress: openTrip },
            }
          : WITHOUT_REGISTRATION[raceTiming(event, now()).phase]
      }
      onChanged={onChanged}
      onOpenTrip={openTrip}
    />
  )
}

const styles = StyleSheet.create({
  /** Below the title only when there is one. */
  invitations: { gap: 14 },
  failed: { marginTop: 18 },
})
