/*
 * Draws the hub of the selected event for a signed-in user: a header with tabs, banners about the
 * run under way, and the content of one tab. The hub reads the event, its tasks and the run's
 * status from two stores, while the loading hooks report how the fetching goes. One clock value
 * and one task list are handed down, so the parts of a tab agree on both. Ending a run goes
 * through a single `end` object, which the banners, the undo dock and the closing questions share.
 */
import { router } from 'expo-router'
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { MyEvent } from '@/events/myEvents'
import { chooseStage } from '@/events/selection'
import { useMyEvents } from '@/events/useMyEvents'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { EndQuestions } from '@/execution/finish/EndQuestions'
import { FinishUndoDock } from '@/execution/finish/FinishUndoDock'
import { useStageEnd } from '@/execution/finish/useStageEnd'
import type { StandingRow } from '@/results/resultRecords'
import { OwnStanding } from '@/results/standings/OwnStanding'
import type { SignedInUser } from '@/session/authSession'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import type { Loaded } from '@/ui/loading/useLoaded'
import { usePull } from '@/ui/loading/usePull'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { usePageInsets } from '@/ui/screen/insets'
import { AppScreen, EmptyState, InfoRow } from '@/ui/screenKit'
import { useSatelliteTime } from '../useSatelliteTime'
import { useStageClock } from '../useStageClock'
import { useStages } from '../useStages'
import { HubHeader } from './HubHeader'
import { type HubTab, hubTabOf, needsFastTick } from './hubRules'
import { IntroTab, RankingTab, ResultsTab, RulesTab } from './InformationTabs'
import { RunBanners, useRunningTask } from './RunBanners'
import { StagesTab } from './StagesTab'
import { Notice } from './stageCard/stageNotices'

/**
 * One shared array, because a selector that made a new [] on each read would give a new reference
 * every time, which a store hook takes for a change.
 */
const NO_TASKS: never[] = []

/** The home of an event on the days of its stages. It shows the event that is selected. */
export const StageTasksScreen = ({ tab }: { tab?: string }) => (
  <SignedInOnly notice="登录后查看你的赛段、发车时间和成绩。">
    {(user) => <Hub user={user} tab={hubTabOf(tab)} />}
  </SignedInOnly>
)

/**
 * As a component of its own it can take `user` as given: its hooks run only when SignedInOnly
 * calls the render function with a user.
 */
function Hub({ user, tab }: { user: SignedInUser; tab: HubTab }) {
  const { bottom } = usePageInsets()
  // The chosen stage and the own row are held here and not in the ranking tab, which is unmounted
  // when another tab is shown. That way the choice is still there on coming back.
  const [rankingStageId, setRankingStageId] = useState<string | null>(null)
  const [ownRow, setOwnRow] = useState<StandingRow | null>(null)

  const eventId = useWorkbenchStore((state) => state.selectedEventId)
  const event = useWorkbenchStore((state) => state.events.find((one) => one.eventId === state.selectedEventId))
  // With no event selected the lookup uses the key '' and falls back to the empty list, so `tasks`
  // is never undefined.
  const tasks = useWorkbenchStore((state) => state.stageTasksByEvent[state.selectedEventId ?? ''] ?? NO_TASKS)
  const status = useExecutionStore((state) => state.execution.status)
  // Either source is enough. The event may be absent from the store's list while its tasks are
  // there, or the other way round.
  const isDemo = event?.isDemo === true || tasks.some((task) => task.event.isDemo)

  // The clock gets a function of the time instead of a fixed rate, so whether a card counts down
  // by the second can be judged anew as time passes.
  const now = useStageClock((time) => needsFastTick(tasks, time))
  useSatelliteTime()
  const stages = useStages(user, eventId)
  const events = useMyEvents(user)

  const pull = usePull()
  const end = useStageEnd({ leadOn: 'push' })
  const runningTask = useRunningTask(eventId, tasks)
  const stageName = runningTask?.stage.stageName ?? null

  const resume = () => {
    // A driver who goes on has changed their mind about the end.
    end.undo()
    router.push('/roadbook-mode')
  }
  // Without a running task nothing happens. The start page is opened only after chooseStage has
  // resolved to a truthy value, so a refused choice leaves the driver here.
  const returnToStart = async () => {
    if (runningTask && (await chooseStage(runningTask.stage.id))) router.push('/stage-start')
  }

  // All five elements are created on each render, but only the one picked by `tab` enters the tree
  // and mounts. The parameter hides the outer `eventId`, which may be null, so the tabs get a
  // plain string. A demo event has no ranking: its entry is null.
  const contentsOf = (eventId: string): Record<HubTab, ReactNode> => ({
    intro: <IntroTab eventId={eventId} />,
    stages: <StagesTab eventId={eventId} tasks={tasks} now={now} onResume={resume} loaded={stages} />,
    rules: <RulesTab tasks={tasks} />,
    results: <ResultsTab eventId={eventId} />,
    ranking: isDemo ? null : (
      <RankingTab
        eventId={eventId}
        tasks={tasks}
        stageId={rankingStageId}
        onStage={setRankingStageId}
        ownRow={ownRow}
        onOwnRow={setOwnRow}
      />
    ),
  })

  // The own standing is drawn beside AppScreen and tests the tab again, since `ownRow` outlives
  // the ranking tab. A run in 'finish_armed' is asked about as a finish, one in any other status
  // as an early end. Without a selected event the tabs give way to NoEvent, which says that there
  // are no events only when the list has come without an error.
  return (
    <View style={styles.page}>
      <AppScreen compactTop hideAuthButton {...pull}>
        <HubHeader
          title={event?.name ?? tasks[0]?.event.name ?? '活动赛段'}
          tasks={tasks}
          tab={tab}
          isDemo={isDemo}
          onTab={(next) => router.setParams({ tab: next })}
        />
        <RunBanners
          runningTask={runningTask}
          end={end}
          onEnd={() => end.ask(status === 'finish_armed' ? 'finish' : 'early')}
          onReturnToStart={() => void returnToStart()}
          onResume={resume}
        />
        {eventId === null ? <NoEvent {...events} /> : contentsOf(eventId)[tab]}
      </AppScreen>
      {tab === 'ranking' && ownRow ? <OwnStanding row={ownRow} /> : null}
      <FinishUndoDock end={end} bottom={bottom} />
      <EndQuestions
        {...end.questions}
        stageName={stageName}
        facts={(points, passes) => (
          <>
            <InfoRow label="赛段" value={stageName ?? '—'} />
            <InfoRow label="待补传 GPS" value={`${points} 点`} />
            <InfoRow label="待补传节点" value={`${passes} 条`} />
            <Notice tone="warning" icon="alert-circle-outline" text="结束后本赛段无法继续，也不能再补记任何航点。" />
          </>
        )}
      />
    </View>
  )
}

/** A link leads here before the events are known, or without any. */
const NoEvent = (events: Loaded<MyEvent[]>) =>
  events.data && !events.error ? (
    <EmptyState icon="flag-outline" title="还没有加入活动" body="加入活动后，这里会显示它的赛段、规则和成绩。" />
  ) : (
    <NotLoaded {...events} title="活动没有加载出来" waiting="正在加载我的活动…" />
  )

const styles = StyleSheet.create({
  page: { flex: 1 },
})
