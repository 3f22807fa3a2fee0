/*
 * Shows the driver a finished stage: time, distance, waypoints and how much of the data has
 * reached the server, or an empty state when there is no such run. The run and its summary come
 * from useFinishedRun and go down to Summary, where the state of the data steers both what is
 * displayed and when the stage tasks are loaded again. Published results and stories decide which
 * button leads and where the link goes. While data is pending, SendRest lets the driver send it by
 * hand or sign in again first.
 */
import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { TrackPhotosCard } from '@/capture/photos/TrackPhotosCard'
import { whyCalledOff } from '@/events/mayStart'
import { openStages } from '@/events/openStages'
import { useStagePlan } from '@/events/workbench/stagePlan'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { type ExecutionContext, isDriveOver } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { finishCurrentStage } from '@/execution/finish/finishStage'
import { resultsOverviewOf } from '@/results/resultsSeenStore'
import type { SignedInUser } from '@/session/authSession'
import { useSessionHasEnded, useSignedInUser } from '@/session/signedInUser'
import { fetchStories } from '@/stories/story/storyApi'
import { Glyph } from '@/ui/Glyph'
import { useLoaded, useQuestion } from '@/ui/loading/useLoaded'
import { SIGN_IN_TO_SEND, SignInAgainButton } from '@/ui/screen/SignInAgainButton'
import { useEndOfFlow } from '@/ui/screen/useEndOfFlow'
import { ActionRow, AppScreen, EmptyState, Panel, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { useStages } from '../useStages'
import type { CompletionSummary } from './completion'
import { sendRestOfRun, useFinishedRun } from './useFinishedRun'

/**
 * Handed to useEndOfFlow together with whether the drive is over. Outside the component it stays
 * the same array from render to render.
 */
const DRIVE = ['/stage-start', '/roadbook-mode', '/waypoints-list'] as const

/** The end of a stage: what the driver has done, and what still has to reach the server. */
export function StageCompleteScreen({ distanceM }: { distanceM?: string }) {
  const { run, title, summary } = useFinishedRun(distanceM)
  // The selector returns the finished yes or no, so this subscription causes a render only when
  // the answer changes.
  const isOver = useExecutionStore((state) => isDriveOver(state.execution.status))
  useEndOfFlow(isOver, DRIVE)
  return (
    <AppScreen compactTop compactBottom hideAuthButton>
      {run ? (
        <>
          <View style={styles.head}>
            <View style={styles.disc}>
              <Glyph name="checkmark" size={40} color={palette.onAccent} />
            </View>
            <Text role="heading" aria-level={1} style={styles.title}>{`${title} 已完成`}</Text>
            <Text style={styles.line}>辛苦了。下面是这一段的小结。</Text>
          </View>
          <Summary run={run} summary={summary} />
        </>
      ) : (
        <EmptyState
          icon="flag-outline"
          title="没有刚结束的赛段"
          body="跑完一个赛段后，这里会显示它的小结。"
          action={<SecondaryButton label="返回赛段列表" icon="list" onPress={openStages} />}
        />
      )}
    </AppScreen>
  )
}

interface SummaryProps {
  run: ExecutionContext
  summary: CompletionSummary
}

/**
 * Mounted only when there is a run, so its hooks can rely on the ids; the screen above could not
 * call them conditionally.
 */
function Summary({ run, summary }: SummaryProps) {
  const user = useSignedInUser()
  const { eventId, stageId, trackId } = run
  // Taken out as a plain string because the effect below compares it by value. An object built
  // anew at each render would start the effect every time.
  const { state: dataState } = summary.data

  // The server's time of the stage comes once it has the data, and has worked it out.
  useStages(user, eventId)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the data may bring it.
  useEffect(() => {
    // The answer is read from the store, so nothing waits for it here. When the data goes from
    // syncing to synced, the tasks are loaded once more; a renewed token loads nothing, since user
    // stays the same record.
    if (user) void useWorkbenchStore.getState().loadStageTasks(user.accessToken, eventId)
  }, [user, eventId, dataState])

  const { isPublished, hasStory } = usePublished(user, run)
  // A reason alone doesn't change the closing text: only isCancelled replaces the promise of a
  // place in the standings.
  const calledOff = whyCalledOff(useStagePlan(eventId, stageId))
  // Chooses the component itself. Until the result is published, going back to the list is the
  // main step; afterwards it takes second place.
  const ToStages = isPublished ? SecondaryButton : PrimaryButton
  const openResult = () => router.push({ pathname: '/result-stage', params: { eventId, stageId } })
  const writeStory = () => router.push({ pathname: '/story-compose', params: { eventId, stageId } })
  // The link needs a published stage and a known hasStory: true leads to the result, false to
  // writing a story. The comparison with undefined keeps "no story" apart from "not known yet".
  return (
    <>
      <Panel>
        <Fact label="用时" value={summary.elapsed} />
        <Fact label="里程" value={summary.distance} />
        <Fact label="航点" value={summary.waypoints} tone={summary.allWaypoints ? 'success' : undefined} />
        <DataFact data={summary.data} />
        <SendRest user={user} isWaiting={dataState === 'pending'} />
      </Panel>
      <TrackPhotosCard trackId={trackId} accessToken={user?.accessToken ?? null} />
      <ActionRow>
        <SecondaryButton label="查看我的成绩" icon="trophy-outline" onPress={openResult} />
        {/* Until something is published, the result has nothing to tell. */}
        <ToStages label="返回赛段列表" icon="list" onPress={openStages} />
      </ActionRow>
      {isPublished && hasStory !== undefined ? (
        <Tappable role="link" onPress={hasStory ? openResult : writeStory} style={styles.link}>
          <Text style={styles.linkLabel}>成绩已公布，{hasStory ? '查看我的成绩' : '把这一程写成故事'}</Text>
          <Glyph name="chevron-forward" size={16} color={palette.accentText} />
        </Tappable>
      ) : (
        <Text style={[styles.line, styles.centred]}>
          {calledOff?.isCancelled
            ? `${calledOff.reason}，有疑问请联系组织方。`
            : '成绩公布后，「行程」里会显示名次，也可以把这一程写成故事。'}
        </Text>
      )}
    </>
  )
}

/** What there is to see of the stage by now. `hasStory` is undefined until the stories are known. */
function usePublished(user: SignedInUser | null, { eventId, stageId }: ExecutionContext) {
  const results = useQuestion(user && resultsOverviewOf(user), '').data
  // The key names the event, as stories are fetched for a whole event and narrowed to the stage
  // below. Without a user there is no key.
  const stories = useLoaded(user && `stories ${eventId}`, () => fetchStories(user?.accessToken ?? '', eventId), '').data
  const event = results?.overview.find((one) => one.eventId === eventId)
  // No results yet, an event that isn't listed and a stage that isn't listed all end in undefined
  // here, so isPublished is plainly false. hasStory keeps the difference: an empty list of stories
  // gives false, a missing one undefined.
  return {
    isPublished: event?.stages.find((stage) => stage.stageId === stageId)?.state === 'published',
    // A story of the whole event tells this stage as well.
    hasStory: stories?.some((story) => story.stageId === null || story.stageId === stageId),
  }
}

/** What waits for the server is sent by itself. Here a driver who doesn't want to wait can send it at once. */
function SendRest({ user, isWaiting }: { user: SignedInUser | null; isWaiting: boolean }) {
  // The hook has to stand first: with !user before it, a missing user would skip the call and
  // change the order of hooks between renders. Either case is enough, an ended session with its
  // user still there or no user at all.
  const needsSignIn = useSessionHasEnded() || !user
  const [isSending, setIsSending] = useState(false)
  // Comes after the hooks, which must run at each render. The component stays mounted meanwhile,
  // so isSending survives a change from pending to syncing and back.
  if (!isWaiting) return null
  if (needsSignIn) {
    return (
      <>
        <Text style={styles.line}>{SIGN_IN_TO_SEND}</Text>
        <SignInAgainButton isNeeded />
      </>
    )
  }

  // needsSignIn has ruled out a missing user. TypeScript doesn't carry that into a function
  // declaration such as send, so the token is taken out here.
  const { accessToken } = user
  async function send() {
    setIsSending(true)
    // A failure is swallowed so that the next line still runs and the button can be pressed again.
    // Whatever remains unsent keeps the data pending, and with it this offer on the screen.
    await sendRestOfRun(accessToken, () => finishCurrentStage({ accessToken })).catch(() => {})
    setIsSending(false)
  }
  return (
    <>
      <Text style={styles.line}>联网后会自动上传，不用守着这一页。想现在就传，点下面。</Text>
      <PrimaryButton
        label={isSending ? '补传中…' : '立即补传'}
        icon="cloud-upload-outline"
        disabled={isSending}
        onPress={() => void send()}
      />
    </>
  )
}

/**
 * The keys are also the tones that Fact accepts, so a new tone needs only an entry here.
 */
const TONES = { success: palette.successText, warning: palette.warningText }

/**
 * Without a tone the second style is undefined, which React Native ignores, and the value keeps
 * its normal colour. With one, the later entry overrides it.
 */
const Fact = ({ label, value, tone }: { label: string; value: string; tone?: keyof typeof TONES }) => (
  <View style={styles.fact}>
    <Text style={styles.label}>{label}</Text>
    <Text style={[styles.value, tone && { color: TONES[tone] }]}>{value}</Text>
  </View>
)

/**
 * Each return narrows the union: text is read only for refused data, points and nodes only when
 * the other three states are ruled out. With 120 points and 3 nodes the last line reads "待补传 GPS
 * 120 点 / 节点 3 条".
 */
function DataFact({ data }: { data: CompletionSummary['data'] }) {
  if (data.state === 'synced') return <Fact label="数据" value="✓ 已全部上传" tone="success" />
  if (data.state === 'syncing') return <Fact label="数据" value="正在上传…" tone="warning" />
  if (data.state === 'refused') return <Fact label="数据" value={data.text} tone="warning" />
  return <Fact label="数据" value={`待补传 GPS ${data.points} 点 / 节点 ${data.nodes} 条`} tone="warning" />
}

/**
 * The disc is a circle because its radius of 36 is half its side of 72. In a fact the value may
 * shrink and the label may not, so a long refusal wraps instead of squeezing the label. Tabular
 * figures keep digits equally wide.
 */
const styles = StyleSheet.create({
  head: { alignItems: 'center', gap: 8, paddingTop: 12 },
  disc: {
    width: 72,
    height: 72,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 36,
    backgroundColor: palette.success,
  },
  title: { fontSize: 24, lineHeight: 32, fontWeight: '800', textAlign: 'center', color: palette.text },
  line: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  centred: { textAlign: 'center' },
  fact: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: 16 },
  label: { flexShrink: 0, fontSize: 14, lineHeight: 24, color: palette.textMuted },
  value: {
    flexShrink: 1,
    textAlign: 'right',
    fontSize: 17,
    lineHeight: 24,
    fontWeight: '800',
    fontVariant: ['tabular-nums'],
    color: palette.text,
  },
  link: { minHeight: 48, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 4 },
  linkLabel: { fontSize: 15, fontWeight: '700', color: palette.accentText },
})
