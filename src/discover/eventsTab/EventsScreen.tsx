/*
 * Switches between a workbench for a signed-in user, an invitation to sign in for a guest, and a
 * waiting card while neither is known. The workbench asks for the user's events, and its panels
 * then read the shared workbench store instead of passing data among themselves. Choosing a card
 * changes the selected event there, and hero, roadbook panel and boxes follow. All of it scrolls
 * as one list, with the panels as the header above the boxes.
 */
import { StyleSheet, Text } from 'react-native'
import { formatEventWindow } from '@/events/eventFormats'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { chooseEvent } from '@/events/selection'
import { useMyEvents } from '@/events/useMyEvents'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { now } from '@/platform/clock'
import type { SignedInUser } from '@/session/authSession'
import { useSignedInUser } from '@/session/signedInUser'
import { ErrorText } from '@/ui/ErrorText'
import { openTab } from '@/ui/screen/openTab'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { useIsGuest } from '@/ui/screen/useIsGuest'
import { AppScreen, EmptyState, HeroCard, Panel, PrimaryButton, palette, StatusTag } from '@/ui/screenKit'
import { BoxList } from './BoxList'
import { EventCard } from './EventCard'
import { RoadbookPanel } from './RoadbookPanel'

/** Where the user chooses the current event, gets its roadbook onto the phone and reads it. */
export function EventsScreen() {
  const isGuest = useIsGuest()
  const user = useSignedInUser()
  // The user is checked first, so the guest test matters just for telling a guest from a session
  // that is still being restored.
  if (user) return <Workbench user={user} />
  return (
    <AppScreen compactTop hideAuthButton>
      <PageTopBar title="赛事" home="trips" />
      {isGuest ? (
        <SignInFirst />
      ) : (
        <HeroCard eyebrow="Ranvik" title="正在准备赛事工作台" body="先恢复登录和活动上下文，再把你带回当前任务。" />
      )}
    </AppScreen>
  )
}

/**
 * One shared array, because a fresh one made in the selector would differ at each call and look to
 * the store hook like a change.
 */
const NO_BOXES: RoadbookItem[] = []

function Workbench({ user }: { user: SignedInUser }) {
  useMyEvents(user)
  const eventId = useWorkbenchStore((state) => state.selectedEventId)
  // No selected event and an event without a stored roadbook both lead to the empty list. The
  // boxes come from the cache alone, so they can be read even when the list of events failed to
  // load.
  const items = useWorkbenchStore((state) => (eventId && state.roadbookCache[eventId]?.items) || NO_BOXES)
  // The screen hands its content style to the list, which does the scrolling itself. The long run
  // of boxes can thus be drawn bit by bit, with no scroll view around it.
  return (
    <AppScreen
      compactTop
      list={(contentStyle) => (
        <BoxList eventId={eventId} items={items} contentStyle={contentStyle}>
          <PageTopBar title="赛事" home="trips" />
          <SelectedEventHero />
          <MyEventsPanel />
          <RoadbookPanel token={user.accessToken} />
        </BoxList>
      )}
    />
  )
}

function SignInFirst() {
  return (
    <>
      <HeroCard
        eyebrow="赛事中心"
        title="从一场赛事开始这次任务"
        body="登录后，你会在这里看到已分配赛事、当前路书和关键节点。产品的第一入口应该是任务本身，而不是调试项。"
      />
      <EmptyState
        icon="log-in-outline"
        title="还没有登录"
        body="先去“我的”完成登录，再回来查看你的赛事和路书。"
        action={<PrimaryButton label="前往我的" icon="person-circle-outline" onPress={() => openTab('profile')} />}
      />
    </>
  )
}

function SelectedEventHero() {
  const events = useWorkbenchStore((state) => state.events)
  const selected = useWorkbenchStore((state) => state.events.find(({ eventId }) => eventId === state.selectedEventId))
  // A roadbook counts as cached by the presence of its key. The hero needs the event from the list
  // too, so with an empty list it shows the general text even if a roadbook is stored.
  const cached = useWorkbenchStore((state) => !!selected && selected.eventId in state.roadbookCache)
  if (!selected) {
    return (
      <HeroCard
        eyebrow="赛事"
        title="Ranvik赛事中心"
        body="先确定你正在执行哪一场赛事，再决定是否下载和阅读路书。"
        aside={<StatusTag label={`${events.length} 场可参与赛事`} icon="layers-outline" />}
      />
    )
  }
  const { name, location, startTime, endTime } = selected
  return (
    <HeroCard
      eyebrow="赛事"
      title={name}
      body={`${location || '地点待定'} · ${formatEventWindow(startTime, endTime)}`}
      aside={
        cached ? (
          <StatusTag label="路书已缓存" tone="success" icon="download" />
        ) : (
          <StatusTag label="待下载路书" tone="warning" icon="cloud-download-outline" />
        )
      }
    />
  )
}

/**
 * The cards do not depend on the loading status, so events already known stay usable during a
 * refresh or after a failed one. The empty notice waits for "ready", since an empty list before
 * that proves nothing. A press goes through chooseEvent, which may ask first when the choice would
 * end a recorded drive.
 */
function MyEventsPanel() {
  const { events, eventsStatus, eventsError, selectedEventId, roadbookCache } = useWorkbenchStore()
  return (
    <Panel title="我的赛事" icon="flag-outline" subtitle="先选赛事，再决定是否下载和查看当前路书。">
      {eventsStatus === 'loading' ? <Text style={styles.note}>正在同步当前账号可参与的赛事…</Text> : null}
      <ErrorText text={eventsStatus === 'error' ? eventsError : null} />
      {eventsStatus === 'ready' && events.length === 0 ? (
        <EmptyState
          icon="trail-sign-outline"
          title="当前没有分配到赛事"
          body="后台还没有把你加入赛事成员列表，所以这里暂时没有可执行任务。"
        />
      ) : null}
      {events.map((event) => (
        <EventCard
          key={event.eventId}
          event={event}
          now={now()}
          selected={event.eventId === selectedEventId}
          cached={event.eventId in roadbookCache}
          onPress={() => chooseEvent(event.eventId)}
        />
      ))}
    </Panel>
  )
}

const styles = StyleSheet.create({
  note: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
})
