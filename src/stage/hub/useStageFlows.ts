import { router, useNavigation } from 'expo-router'
import { useRef } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { chooseStage } from '@/events/selection'
import { stageNow } from '@/events/serverClock'
import type { StageTask } from '@/events/stageTasks'
import { GATE_PENALTY_VIEW, resolveTimeGate } from '@/events/timeGates'
import { fetchMissingPictures } from '@/events/workbench/missingRoadbooks'
import { stageTaskOf } from '@/events/workbench/workbenchState'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { awaitsStart, isExecutionActive } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { fetchHandoverCandidate } from '@/execution/handover/handover'
import { ofTable } from '@/server/readers'
import { currentAccessToken } from '@/session/signedInUser'
import { appAlert } from '@/ui/dialogs/dialogs'
import { hasSeenPenalties, markPenaltiesSeen } from '../penalties/stagePenalties'
import { bindSelectedStage } from '../start/selectedStage'
import { untilThereOrLeft } from './slowDownload'

/** Whether the driver's other phone has passed waypoints by this version: by another one they would stay behind. */
async function isDrivenElsewhere(
  run: { accessToken: string; eventId: string; stageId: string },
  versionId: string,
): Promise<boolean> {
  const workbench = useWorkbenchStore.getState()
  // Where this phone was checked, the list keeps quiet about a drive: it may be no more than that check.
  const wasChecked = ofTable(workbench.ownDrives, run.stageId) === 'checked'
  const isRunning = stageTaskOf(workbench, run.eventId, run.stageId)?.myProgress.trackStatus === 'running'
  if (!isRunning && !wasChecked) return false
  const { deviceId } = useIngestionStore.getState()
  const other = await fetchHandoverCandidate({ ...run, deviceId, isDriven: false }).catch(() => null)
  return other !== null && other.passedCount > 0 && other.roadbookVersionId === versionId
}

interface RoadbookWish {
  isStart?: boolean
  /** Whether the driver still waits for it, on this page. */
  isWaitedFor?: () => boolean
}

/**
 * Selects the stage and sees to its roadbook. Resolves to whether there is one on the phone. After a passed check the
 * driver keeps the version that it was made with, unless they ask for the newer one, and then check again. A run that
 * still has data to send keeps its version, too, until the stage is driven anew: its waypoints belong to that.
 */
export async function ensureRoadbook(
  task: StageTask,
  { isStart = false, isWaitedFor = () => true }: RoadbookWish = {},
): Promise<boolean> {
  const accessToken = currentAccessToken()
  const { selectedEventId, downloadStageRoadbook } = useWorkbenchStore.getState()
  const { id: stageId } = task.stage
  if (!accessToken || !selectedEventId || !(await chooseStage(stageId))) return false

  const held = () => useWorkbenchStore.getState().stageRoadbookCache[stageId]
  const { status, context } = useExecutionStore.getState().execution
  const isKept = isExecutionActive(status) || awaitsStart(status) || (status === 'sync_failed' && !isStart)
  const keepsVersion = context?.stageId === stageId && isKept
  const version = held()?.currentVersion
  if (version && (keepsVersion || version.id === task.roadbook.versionId)) return true

  const run = { accessToken, eventId: selectedEventId, stageId }
  if (version && isStart && (await isDrivenElsewhere(run, version.id))) return true

  const download = downloadStageRoadbook(accessToken, selectedEventId, stageId)
  if (version && isStart) {
    await untilThereOrLeft(download, { held: version.versionNo, next: task.roadbook.versionNo, isWaitedFor })
  } else await download
  if (held()) return true
  appAlert('路书没有下载', useWorkbenchStore.getState().roadbookError ?? '请稍后重试。')
  return false
}

/** Fetches what the phone's roadbook lacks: a newer version, or pictures. Resolves to why that failed, or to null. */
async function updateRoadbook({ stage, roadbook }: StageTask): Promise<string | null> {
  const accessToken = currentAccessToken()
  const { selectedEventId, stageRoadbookCache, downloadStageRoadbook } = useWorkbenchStore.getState()
  const held = stageRoadbookCache[stage.id]
  if (held?.currentVersion.id === roadbook.versionId) {
    await fetchMissingPictures(held)
    return null
  }
  if (!accessToken || !selectedEventId || !(await chooseStage(stage.id))) return null
  await downloadStageRoadbook(accessToken, selectedEventId, stage.id)
  // A check holds for the version that it was made with: nobody shall wait for a start that needs another one.
  const { status, context } = useExecutionStore.getState().execution
  if (awaitsStart(status) && context?.stageId === stage.id) bindSelectedStage()
  return useWorkbenchStore.getState().roadbookError
}

/** Whether the start may go on as far as the stage's penalties are concerned. @public */
export async function penaltiesCheckedFor(
  { stage, timeGates, clockOffsetMs }: StageTask,
  read: () => void,
): Promise<boolean> {
  // Penalties that can't be read yet hold up nobody.
  if (resolveTimeGate(timeGates[GATE_PENALTY_VIEW], stageNow(), clockOffsetMs).locked) return true
  if (await hasSeenPenalties(stage.id)) return true
  return new Promise((resolve) => {
    const answer = (goesOn: boolean, then: () => void) => () => {
      resolve(goesOn)
      then()
    }
    appAlert(
      '还没看过本段罚规',
      '超速、漏点、超时怎么罚，罚规里写得很清楚。出发前花一分钟看一眼？',
      [
        { text: '先看罚规', onPress: answer(false, read) },
        { text: '直接开始', onPress: answer(true, () => void markPenaltiesSeen(stage.id)) },
      ],
      { onDismiss: () => resolve(false) },
    )
  })
}

const RERUN_TEXT = {
  demo: '演示活动可以反复跑。这一次跑完后，成绩以这一次为准；上一次的记录会保留。',
  arranged: '组织方安排你重新跑这个赛段。这一次跑完后，成绩以这一次为准；上一次的记录会保留，供裁判查看。',
}

export function openPenalties({ stage }: StageTask): void {
  const eventId = useWorkbenchStore.getState().selectedEventId ?? ''
  router.push({ pathname: '/stage-penalties', params: { eventId, stageId: stage.id } })
}

/** What the stage cards set off. */
export function useStageFlows() {
  const navigation = useNavigation()
  const latest = useRef<{ stageId: string } | null>(null)

  /**
   * A second press for the same stage, while the first one is at work, was a trembling finger. A download can take
   * minutes: a driver who has turned to something else meanwhile isn't torn away from it.
   */
  const once = async ({ stage }: StageTask, flow: (isWaitedFor: () => boolean) => Promise<void>) => {
    if (latest.current?.stageId === stage.id) return
    const own = { stageId: stage.id }
    latest.current = own
    await flow(() => latest.current === own && navigation.isFocused()).finally(() => {
      if (latest.current === own) latest.current = null
    })
  }

  const start = (task: StageTask) =>
    once(task, async (isWaitedFor) => {
      if (!(await penaltiesCheckedFor(task, () => openPenalties(task)))) return
      if ((await ensureRoadbook(task, { isStart: true, isWaitedFor })) && isWaitedFor()) router.push('/stage-start')
    })

  return {
    startStage: start,
    previewStage: (task: StageTask) =>
      once(task, async (isWaitedFor) => {
        if ((await ensureRoadbook(task)) && isWaitedFor()) {
          router.push({ pathname: '/roadbook-mode', params: { preview: '1' } })
        }
      }),
    async updateRoadbook(task: StageTask): Promise<string | null> {
      let failure: string | null = null
      await once(task, async () => {
        failure = await updateRoadbook(task)
      })
      return failure
    },
    confirmRerun(task: StageTask) {
      appAlert('开始重跑', task.event.isDemo ? RERUN_TEXT.demo : RERUN_TEXT.arranged, [
        { text: '开始重跑', onPress: () => void start(task) },
        { text: '取消', style: 'cancel' },
      ])
    },
  }
}
