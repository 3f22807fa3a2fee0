/*
 * Finds out whether the signed-in user has a stage run or an explore journey to go back to, and
 * draws the bar that leads there. The two hooks give null when there is nothing to show, and the
 * bars take only what is not null, so the caller decides between them. The run's bar looks up its
 * title in the workbench store and turns into a sign-in bar when unsent data is stuck behind an
 * ended session.
 */
import { router } from 'expo-router'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { describeLiveBar } from '@/execution/liveBar'
import { useLiveJourney } from '@/explore/liveJourney'
import { useSessionHasEnded, useSignedInUser } from '@/session/signedInUser'
import { LiveExecutionBar } from '@/ui/LiveExecutionBar'
import { useSignInFrom } from '@/ui/screen/signInFrom'

/** The signed-in user's stage run, while there is something to go back to. */
export function useLiveRun() {
  const user = useSignedInUser()
  const status = useExecutionStore((state) => state.execution.status)
  const context = useExecutionStore((state) => state.execution.context)
  const text = describeLiveBar(status)
  // The run must belong to whoever is signed in now; a run left by another user gives null.
  // Requiring `context` first keeps a missing context and a missing user from counting as a match.
  return text && context && context.userId === user?.userId ? { context, text } : null
}

/** The signed-in user's explore journey, until it is finished. */
export function useLiveExplore() {
  const user = useSignedInUser()
  const live = useLiveJourney((state) => state.live)
  // With no journey and nobody signed in, both sides are undefined and count as equal, but what is
  // returned is then the empty `live` itself.
  return live?.userId === user?.userId ? live : null
}

/** The stage by its code and name, else the event. */
function useRunTitle({ eventId, stageId }: { eventId: string; stageId: string }): string {
  // The selector gives a plain string, so changes in the store that leave the title alone don't
  // render the bar again.
  return useWorkbenchStore(({ stageTasksByEvent, stageRoadbookCache, events }) => {
    const task = stageTasksByEvent[eventId]?.find(({ stage }) => stage.id === stageId)
    // The cached roadbook stands in when the event's tasks are not loaded or don't list the stage.
    const stage = task?.stage ?? stageRoadbookCache[stageId]?.stage
    // An empty code or name is dropped before joining, so no stray space is left in the title.
    if (stage) return [stage.stageCode, stage.stageName].filter(Boolean).join(' ')
    return events.find((event) => event.eventId === eventId)?.name ?? '赛段'
  })
}

export function LiveRunBar({ run, bottom }: { run: NonNullable<ReturnType<typeof useLiveRun>>; bottom: number }) {
  const title = useRunTitle(run.context)
  const status = useExecutionStore((state) => state.execution.status)
  const sessionHasEnded = useSessionHasEnded()
  const signInFrom = useSignInFrom()
  // Both conditions are needed: a failed sync with a valid session keeps the normal bar, and so
  // does an ended session while the run has another status.
  if (status === 'sync_failed' && sessionHasEnded) {
    const text = { status: '数据待补传，要重新登录', urgent: true }
    return <LiveExecutionBar bottom={bottom} title={title} text={text} action="重新登录" onPress={() => signInFrom()} />
  }
  return (
    <LiveExecutionBar bottom={bottom} title={title} text={run.text} onPress={() => router.push('/roadbook-mode')} />
  )
}

type LiveExplore = NonNullable<ReturnType<typeof useLiveExplore>>

export function LiveExploreBar({ live, bottom }: { live: LiveExplore; bottom: number }) {
  const status = live.isPaused ? '探索已暂停' : '正在探索'
  return (
    <LiveExecutionBar
      bottom={bottom}
      title={live.routeName}
      text={{ status, urgent: false }}
      onPress={() => router.push('/explore-trip')}
    />
  )
}
