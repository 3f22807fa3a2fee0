/*
 * Presents recommended routes and public events, and opens the tab where one goes on with them.
 * Routes are a fixed list; events are loaded, and compared with the user's own in the workbench
 * store. The actions of both kinds of card go through `forMembers`, which carries them out for a
 * signed-in user and otherwise shows the login notice. That notice belongs to `ExploreScreen`, so
 * `PublicEvents` receives the function as a prop.
 */
import { useState } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'
import { formatEventWindow, formatPublicEventParticipants } from '@/events/eventFormats'
import type { PublicEvent } from '@/events/publicEvents'
import { chooseEvent } from '@/events/selection'
import { formatPublicEventStatus, formatPublicEventType } from '@/events/statusLabels'
import { PUBLIC_EVENTS } from '@/events/workbench/lists'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useAuthStore } from '@/session/authStore'
import { EventCover } from '@/ui/covers'
import { TagRow } from '@/ui/detailKit'
import { Chips } from '@/ui/formKit'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useQuestion } from '@/ui/loading/useLoaded'
import { openTab } from '@/ui/screen/openTab'
import { AppScreen, EmptyState, LoginRequiredNotice, Panel, PrimaryButton, palette, StatusTag } from '@/ui/screenKit'
import { SearchBox } from '../search/SearchBox'
import { type FeaturedRoute, featuredRoutes, sceneTags } from './featuredRoutes'
import { RouteHero } from './RouteHero'

/** A landing page for routes and public events. */
export function ExploreScreen() {
  const isSignedIn = useAuthStore((state) => state.session !== null)
  // Can be undefined if `sceneTags` is empty, in which case the chips get an empty selection.
  const [tag, setTag] = useState(sceneTags[0])
  // Isn't set back after a login. The notice also asks for `!isSignedIn`, so it disappears as soon
  // as there is a session.
  const [needsLogin, setNeedsLogin] = useState(false)
  /** Guests are told what is missing. */
  const forMembers = (action: () => void) => (isSignedIn ? action() : setNeedsLogin(true))

  // `forMembers` wraps the navigation at the point of use, so a guest's press leaves the page
  // where it is and brings up the notice above the routes.
  return (
    <AppScreen>
      <RouteHero title="探索路线" text="发现下一段值得出发的路" />
      <SearchBox label="搜索路线、活动、地形或城市" />
      <Chips
        options={sceneTags.map((label) => ({ key: label, label }))}
        selected={tag ? [tag] : []}
        onToggle={(chosen) => setTag(chosen)}
      />
      {needsLogin && !isSignedIn ? <LoginRequiredNotice /> : null}
      <Panel title="推荐路线" icon="trail-sign-outline" subtitle="挑一条想走的路，出发前再准备旅程。">
        {featuredRoutes.map((route) => (
          <RouteCard key={route.id} route={route} onStart={() => forMembers(() => openTab('journeys'))} />
        ))}
      </Panel>
      <PublicEvents forMembers={forMembers} isSignedIn={isSignedIn} />
    </AppScreen>
  )
}

/**
 * Knows nothing of accounts: `onStart` arrives already wrapped, so the button looks the same for
 * guests and members.
 */
const RouteCard = ({ route, onStart }: { route: FeaturedRoute; onStart: () => void }) => (
  <View style={styles.card}>
    <View style={styles.cover}>
      <Image aria-hidden source={route.image} resizeMode="cover" style={styles.picture} />
      <Text style={styles.terrain}>{route.terrain}</Text>
    </View>
    <View style={styles.head}>
      <View style={styles.texts}>
        <Text style={styles.title}>{route.title}</Text>
        <Text style={styles.meta}>{route.scene}</Text>
      </View>
      <StatusTag label={route.difficulty} icon="speedometer-outline" />
    </View>
    <Text style={styles.text}>{route.description}</Text>
    <TagRow tags={[route.distance, route.duration, '可离线']} />
    <PrimaryButton label="开始旅程" size="compact" onPress={onStart} />
  </View>
)

interface PublicEventsProps {
  isSignedIn: boolean
  /**
   * Must be called at the press and not while rendering, because for a guest it sets state in
   * `ExploreScreen`.
   */
  forMembers: (action: () => void) => void
}

function PublicEvents({ isSignedIn, forMembers }: PublicEventsProps) {
  // The user's own events, used to tell which of the public ones have been joined.
  const myEvents = useWorkbenchStore((state) => state.events)
  // `loaded` is kept whole because `NotLoaded` takes its fields as props; the text is what the
  // question is given for a failure.
  const loaded = useQuestion(PUBLIC_EVENTS, '公开活动列表加载失败。')
  const { data: events } = loaded

  // Used in two ways: called directly for an event that isn't the user's own, and handed to
  // `chooseEvent` for one that is.
  const open = () => openTab('events')
  // Events at hand are shown even if `loaded.error` is set. Without any, an error or missing data
  // leads to `NotLoaded`, and only a list that arrived empty counts as "暂无公开活动". Testing for
  // emptiness alone would claim that there are no events while they are still loading.
  return (
    <Panel title="活动列表" icon="flag-outline" subtitle="浏览当前公开活动，选择一场适合出发的任务。">
      {events?.length ? null : loaded.error || !events ? (
        <NotLoaded {...loaded} waiting="正在加载公开活动…" />
      ) : (
        <EmptyState icon="flag-outline" title="暂无公开活动" body="新的活动发布后会显示在这里。" />
      )}
      {events?.map((event, position) => {
        // Matched by id, as the two lists hold different objects. The result decides the tag, the
        // button's label and the press: an own event is chosen before the tab opens, while another
        // one just opens it. The label has three cases: "进入活动" for an own event, "查看活动" for other
        // events of a signed-in user and "加入活动" for guests.
        const isMine = myEvents.some(({ eventId }) => eventId === event.eventId)
        return (
          <ActivityCard
            key={event.eventId}
            event={event}
            position={position}
            isMine={isMine}
            action={isMine ? '进入活动' : isSignedIn ? '查看活动' : '加入活动'}
            onPress={() => forMembers(() => (isMine ? chooseEvent(event.eventId, open) : open()))}
          />
        )
      })}
    </Panel>
  )
}

interface ActivityCardProps {
  event: PublicEvent
  /**
   * The index in the list, given to `EventCover` as its `fallbackIndex`.
   */
  position: number
  isMine: boolean
  /**
   * The label is decided by `PublicEvents`, which knows both the membership and the session; the
   * card only prints it.
   */
  action: string
  onPress: () => void
}

/**
 * The place uses `||`, so an empty string gives "地点待定" just as a missing value does. Name and
 * dates lie inside the cover as its children, which is why they have their own light text styles.
 */
const ActivityCard = ({ event, position, isMine, action, onPress }: ActivityCardProps) => (
  <View style={styles.card}>
    <EventCover coverImageUrl={event.coverImageUrl} fallbackIndex={position} style={styles.cover}>
      <View style={styles.shade}>
        <StatusTag
          label={isMine ? '已在活动中' : formatPublicEventStatus(event.status)}
          icon="calendar-outline"
          onImage
        />
        <Text numberOfLines={2} style={styles.onCover}>
          {event.name}
        </Text>
        <Text numberOfLines={1} style={styles.metaOnCover}>
          {`${formatPublicEventType(event.eventType)} · ${formatEventWindow(event.startTime, event.endTime)}`}
        </Text>
      </View>
    </EventCover>
    <Text style={styles.text}>
      {`${event.location || '地点待定'} · ${formatPublicEventParticipants(event.participantCount)}`}
    </Text>
    <PrimaryButton label={action} size="compact" onPress={onPress} />
  </View>
)

/**
 * `cover` is shared by both kinds of card: it fixes the height at 150 and clips the picture to the
 * rounded corners. Texts on a picture use fixed light colours over a dark translucent ground
 * instead of the palette, so they stay readable whatever the image shows. `terrain` hides its
 * overflow so that the ground of the text follows its round corners.
 */
const styles = StyleSheet.create({
  picture: { ...StyleSheet.absoluteFill, width: '100%', height: '100%' },
  card: { gap: 10, padding: 12, borderRadius: 18, borderWidth: 1, borderColor: palette.border },
  cover: { height: 150, justifyContent: 'flex-end', overflow: 'hidden', borderRadius: 12 },
  terrain: {
    alignSelf: 'flex-start',
    overflow: 'hidden',
    margin: 10,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 999,
    backgroundColor: 'rgba(11, 11, 11, 0.62)',
    fontSize: 12,
    lineHeight: 17,
    fontWeight: '700',
    color: '#FFFFFF',
  },
  shade: { flex: 1, justifyContent: 'flex-end', gap: 4, padding: 12, backgroundColor: 'rgba(11, 11, 11, 0.45)' },
  onCover: { fontSize: 17, lineHeight: 24, fontWeight: '800', color: '#FFFFFF' },
  metaOnCover: { fontSize: 12, lineHeight: 17, color: '#E4DCCF' },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 16.5, lineHeight: 23, fontWeight: '800', color: palette.text },
  meta: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  text: { fontSize: 13.5, lineHeight: 20, color: palette.textSoft },
})
