import type { FinishNote } from '@/capture/trackApi'
import { errorText } from '@/server/apiRequest'
import { shouldKeepCollecting } from '../executionState'
import { flushRunPasses } from '../passes/passFlush'
import { settleFinishedRun } from './finishedRun'
import { saveUnsavedRun } from './persistence'
import { refusalOf } from './refusal'
import { dispatch } from './runActions'
import { runState } from './runState'

/** How the recording is ended; each step works on the run's own track. */
export interface StageFinishSteps {
  accessToken: string
  /** What the driver says about an early end. A further try keeps what was said at the first. */
  note?: FinishNote | null
  stopCollecting: () => Promise<unknown>
  prepareUpload?: () => Promise<unknown>
  /** Resolves to the number of points that are still on the phone. */
  flushGpsQueue: () => Promise<number>
  finishTrack: (trackId: string, note: FinishNote | null) => Promise<unknown>
}

/** Ends the run, or tries again to send what is left of it. Every step runs, whatever the others did. */
export async function completeStage(steps: StageFinishSteps): Promise<void> {
  const { status, context } = runState.getState().execution
  const isFirst = shouldKeepCollecting(status)
  if (!isFirst && status !== 'sync_failed') return
  if (isFirst) runState.setState(({ execution }) => ({ execution: { ...execution, finishNote: steps.note ?? null } }))
  dispatch({ type: isFirst ? 'finish_requested' : 'sync_retry' })
  // After a kill from here on the finish is made again, not the drive.
  await saveUnsavedRun()

  const trackId = context?.trackId ?? null
  const isCurrent = () => {
    const { execution } = runState.getState()
    return execution.status === 'syncing' && (execution.context?.trackId ?? null) === trackId
  }
  const problems: string[] = []
  const attempt = async <T>(step: () => Promise<T>, failure: string): Promise<T | null> => {
    if (!isCurrent()) return null
    return step().catch((error) => {
      problems.push(errorText(error, failure).replace(/。$/, ''))
      return null
    })
  }

  await attempt(steps.stopCollecting, '停止采集失败')
  if (steps.prepareUpload) await attempt(steps.prepareUpload, '服务端旅程创建失败')
  const pointsLeft = await attempt(steps.flushGpsQueue, 'GPS 点补传失败')
  if (pointsLeft) problems.push(`还有 ${pointsLeft} 个 GPS 点待补传`)
  await attempt(() => flushRunPasses(steps.accessToken), '节点记录上传失败')
  const passesLeft = runState.getState().nodePassQueue.pending.length
  if (isCurrent() && passesLeft > 0) problems.push(`还有 ${passesLeft} 条节点记录待补传`)
  if (trackId) {
    const { finishNote = null } = runState.getState().execution
    await attempt(() => steps.finishTrack(trackId, finishNote), '结束赛段接口调用失败')
  }

  const refusal = problems.length === 0 && context ? await refusalOf(context) : null
  // Somebody else may hold the phone by now.
  if (!isCurrent()) return
  const reason = `赛段已结束，数据待补传：${problems.join('；')}。联网后自动上传。`
  if (problems.length > 0) dispatch({ type: 'sync_pending', reason })
  else dispatch({ type: 'sync_settled', refusal })
  // What the server refuses for good keeps nobody waiting.
  await settleFinishedRun()
}
