/*
 * Shows a signed-in user's results as one scrolling list: a head of optional parts, then a row for
 * each event. The overview that is loaded feeds the headline cards, the story prompt and the rows,
 * while cover pictures come from the workbench store and are matched by event id. Without a user
 * the screen shows a login notice to guests and a loading text otherwise. Tapping a card or row
 * leads to the page of an event or of one stage.
 */
import { router } from 'expo-router'
import { FlatList } from 'react-native'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { now } from '@/platform/clock'
import type { SignedInUser } from '@/session/authSession'
import { useSignedInUser } from '@/session/signedInUser'
import { StoryPromptCard } from '@/stories/prompt/StoryPromptCard'
import { useStoryPrompt } from '@/stories/prompt/useStoryPrompt'
import { ScreenHeader } from '@/ui/covers'
import { Loading } from '@/ui/loading/Loading'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useQuestion } from '@/ui/loading/useLoaded'
import { usePull } from '@/ui/loading/usePull'
import { useIsGuest } from '@/ui/screen/useIsGuest'
import { AppScreen, EmptyState, LoginRequiredNotice, SectionLabel } from '@/ui/screenKit'
import type { ResultsOverviewEvent } from '../resultRecords'
import { pickResultsHeadline } from '../resultsHeadline'
import { ResultsTopBar } from '../resultsKit'
import { resultsOverviewOf } from '../resultsSeenStore'
import { ArchiveEvent } from './ArchiveEvent'
import { HeadlineCard } from './HeadlineCard'
import { PendingCard, PendingStrip } from './PendingCard'

const TITLE = '赛事档案'

/** Everything that the user has driven, the newest result first. */
export function ResultsArchiveScreen() {
  const isGuest = useIsGuest()
  const user = useSignedInUser()
  // The key makes React build a new Archive when another account signs in, so no state kept inside
  // it passes from one user to the next.
  if (user) return <Archive key={user.userId} {...user} />
  return (
    <AppScreen compactTop hideAuthButton>
      <ResultsTopBar label="我的" />
      <ScreenHeader title={TITLE} />
      {isGuest ? (
        <LoginRequiredNotice showAction body="登录后查看你的成绩与组内排名。" />
      ) : (
        <Loading text="正在加载成绩…" />
      )}
    </AppScreen>
  )
}

/**
 * One shared array stands in while nothing is loaded, so the same reference is passed at each
 * render instead of a new empty list.
 */
const NO_EVENTS: ResultsOverviewEvent[] = []

function Archive(user: SignedInUser) {
  const covers = useWorkbenchStore((state) => state.events)
  const loaded = useQuestion(resultsOverviewOf(user), '成绩加载失败。')
  // Null means not loaded, an empty array means loaded with nothing in it. The head below depends
  // on this difference.
  const events = loaded.data?.overview ?? null
  const pull = usePull()
  const { prompt, answer } = useStoryPrompt(user, events)

  const { latest, pending, pendingIsNewer } = pickResultsHeadline(events ?? NO_EVENTS)
  // An event that the workbench store doesn't hold gets null, the same as one without a picture.
  const coverOf = (eventId: string) => covers.find((event) => event.eventId === eventId)?.coverImageUrl ?? null
  // A null stageId stands for the total of the event and opens the event page; otherwise the stage
  // page opens.
  const open = (eventId: string, stageId: string | null) =>
    stageId === null
      ? router.push({ pathname: '/result-event', params: { eventId } })
      : router.push({ pathname: '/result-stage', params: { eventId, stageId } })
  // The parts become list rows, so each needs a key of its own: keyExtractor builds the row key
  // from it. Nulls are filtered out, which makes head.length the number of rows really shown
  // before the events. With bar, title, latest card and section label it is 4, so the event at
  // index 4 gets position 0. Events already loaded stay visible after an error, since the error
  // notice needs an empty or missing list.
  const head = [
    <ResultsTopBar key="bar" label="我的" />,
    <ScreenHeader key="head" title={TITLE} subtitle="比过的赛事和成绩：跑完就出现，公布后有名次" />,
    events?.length ? null : loaded.error || !events ? (
      <NotLoaded key="none" {...loaded} title="成绩加载失败" waiting="正在加载成绩…" />
    ) : (
      <EmptyState
        key="empty"
        icon="trophy-outline"
        title="还没有跑完的赛段"
        body="跑完一个赛段，它就会出现在这里；组织方公布成绩后能看到名次。"
      />
    ),
    latest && pending && pendingIsNewer ? <PendingStrip key="strip" pending={pending} now={now()} /> : null,
    latest ? (
      <HeadlineCard
        key="latest"
        latest={latest}
        cover={coverOf(latest.eventId)}
        onOpen={() => open(latest.eventId, latest.stage?.stageId ?? null)}
      />
    ) : pending ? (
      <PendingCard key="pending" pending={pending} cover={coverOf(pending.eventId)} now={now()} />
    ) : null,
    prompt ? (
      <StoryPromptCard
        key="story"
        prompt={prompt}
        onDismiss={answer}
        onWrite={() => {
          // Answered before the page changes, so the prompt counts as dealt with even if the user
          // leaves the composer without writing. The ids come from the prompt of this render, so
          // they can still be read afterwards.
          answer()
          const { eventId, stageId } = prompt
          router.push({ pathname: '/story-compose', params: { eventId, stageId } })
        }}
      />
    ) : null,
    events?.length ? <SectionLabel key="all">全部成绩</SectionLabel> : null,
  ].filter((part) => part !== null)

  // Elements and events share one data array and are told apart by 'eventId' in item: a React
  // element has no such field of its own, as its props sit one level deeper.
  return (
    <AppScreen
      compactTop
      hideAuthButton
      {...pull}
      list={(contentStyle, refreshControl) => (
        <FlatList
          data={[...head, ...(events ?? NO_EVENTS)]}
          keyExtractor={(item) => ('eventId' in item ? item.eventId : `head ${item.key}`)}
          renderItem={({ item, index }) =>
            'eventId' in item ? (
              <ArchiveEvent
                event={item}
                cover={coverOf(item.eventId)}
                position={index - head.length}
                onOpen={(stageId) => open(item.eventId, stageId)}
              />
            ) : (
              item
            )
          }
          contentContainerStyle={contentStyle}
          showsVerticalScrollIndicator={false}
          initialNumToRender={12}
          refreshControl={refreshControl}
        />
      )}
    />
  )
}
