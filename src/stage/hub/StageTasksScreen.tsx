import { useRouter } from 'expo-router'
import { useCallback, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { chooseStage } from '@/events/chooseStage'
import { shouldPollStartTimes } from '@/events/startTimeChanges'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { shouldKeepCollecting } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { FinishUndoBar } from '@/execution/finish/FinishUndoBar'
import { useStageEnd } from '@/execution/finish/useStageEnd'
import type { StandingRow } from '@/results/resultRecords'
import { OwnStanding } from '@/results/standings/OwnStanding'
import type { SignedInUser } from '@/session/authSession'
import { useOnShown } from '@/ui/loading/useOnShown'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { usePageInsets } from '@/ui/screen/insets'
import { AppScreen } from '@/ui/screenKit'
import { useStageClock } from '../useStageClock'
import { useStartTimeRefresh } from '../useStartTimeRefresh'
import { type EndQuestion, EndQuestions } from './EndQuestions'
import { HubHeader } from './HubHeader'
import { type HubTab, hubTabOf, needsFastTick } from './hubRules'
import { IntroTab, RankingTab, ResultsTab, RulesTab, useRaceIntro } from './InformationTabs'
import { RunBanners, useRunningTask } from './RunBanners'
import { StagesTab } from './StagesTab'
import { serverTime } from './stageCard/cardTimes'
import { useStageFlows } from './useStageFlows'

const NO_TASKS: never[] = []

/** The home of an event on the days of its stages. It shows the event that is selected. */
export const StageTasksScreen = ({ tab }: { tab?: string }) => (
  <SignedInOnly notice="登录后查看你的赛段、发车时间和成绩。">
    {(user) => <Hub user={user} tab={hubTabOf(tab)} />}
  </SignedInOnly>
)

function Hub({ user, tab }: { user: SignedInUser; tab: HubTab }) {
  const router = useRouter()
  const { bottom } = usePageInsets()
  const [refreshKey, setRefreshKey] = useState(0)
  const [question, setQuestion] = useState<EndQuestion>(null)
  const [rankingStageId, setRankingStageId] = useState<string | null>(null)
  const [ownRow, setOwnRow] = useState<StandingRow | null>(null)

  const eventId = useWorkbenchStore((state) => state.selectedEventId)
  const event = useWorkbenchStore((state) => state.events.find((one) => one.eventId === state.selectedEventId))
  const tasks = useWorkbenchStore((state) => state.stageTasksByEvent[state.selectedEventId ?? ''] ?? NO_TASKS)
  const isLoading = useWorkbenchStore((state) => state.stageTasksStatus === 'loading')
  const status = useExecutionStore((state) => state.execution.status)
  const isDemo = event?.isDemo === true || tasks.some((task) => task.event.isDemo)

  const now = useStageClock((time) => needsFastTick(tasks, time))
  const isPolling = tasks.some((task) => shouldPollStartTimes([task], serverTime(task, now)))
  useStartTimeRefresh(user, eventId, isPolling ? 'near' : null)
  useOnShown(
    useCallback(() => {
      if (eventId) void useWorkbenchStore.getState().loadStageTasks(user.accessToken, eventId)
    }, [user, eventId]),
  )

  const intro = useRaceIntro(tab === 'intro' ? eventId : null)
  const { viewPenalties } = useStageFlows()
  const end = useStageEnd({ leadOn: 'push' })
  const runningTask = useRunningTask(tasks)

  const reload = () => {
    if (eventId) void useWorkbenchStore.getState().loadStageTasks(user.accessToken, eventId)
    if (tab === 'intro') intro.reload()
    setRefreshKey(refreshKey + 1)
  }

  const resume = () => {
    // Who goes on driving has changed their mind.
    end.undo()
    router.push('/roadbook-mode')
  }
  const returnToStart = async () => {
    if (runningTask && (await chooseStage(runningTask.stage.id))) router.push('/stage-start')
  }

  return (
    <View style={styles.page}>
      <AppScreen compactTop hideAuthButton onRefresh={reload} refreshing={isLoading}>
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
          onEnd={() => setQuestion(status === 'finish_armed' ? 'finish' : 'early')}
          onReturnToStart={() => void returnToStart()}
          onResume={resume}
        />
        {tab === 'intro' ? <IntroTab intro={intro} /> : null}
        {tab === 'stages' ? (
          <StagesTab eventId={eventId} tasks={tasks} now={now} onResume={resume} reload={reload} />
        ) : null}
        {tab === 'rules' && eventId ? <RulesTab tasks={tasks} onOpen={viewPenalties} /> : null}
        {tab === 'results' && eventId ? <ResultsTab eventId={eventId} refreshKey={refreshKey} /> : null}
        {tab === 'ranking' && eventId && !isDemo ? (
          <RankingTab
            eventId={eventId}
            tasks={tasks}
            stageId={rankingStageId}
            onStage={setRankingStageId}
            ownRow={ownRow}
            onOwnRow={setOwnRow}
            refreshKey={refreshKey}
          />
        ) : null}
      </AppScreen>
      {tab === 'ranking' && ownRow ? <OwnStanding row={ownRow} /> : null}
      {end.pending && shouldKeepCollecting(status) ? (
        <View style={[styles.dock, { bottom: bottom + 12 }]}>
          <FinishUndoBar deadline={end.pending.deadline} onUndo={end.undo} style={styles.undo} />
        </View>
      ) : null}
      <EndQuestions
        question={question}
        stageName={runningTask?.stage.stageName ?? null}
        onCancel={() => setQuestion(null)}
        onConfirm={(note) => {
          setQuestion(null)
          end.schedule(note)
        }}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  dock: { position: 'absolute', left: 12, right: 12, alignItems: 'center', pointerEvents: 'box-none' },
  undo: { width: '100%', maxWidth: 520 },
})
