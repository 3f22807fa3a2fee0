/*
 * Turns the state of recording and the size of the roadbook into the four lines of the departure
 * check. `journeyChecks` puts a label before each verdict, and `countChecks` then gives the
 * numbers for summaries and for the decision whether one may set out. These are plain functions
 * without a subscription: the caller brings the state and calls again when it changes.
 */
import type { useIngestionStore } from '@/capture/ingestionStore'
import { formatConnectionHint } from '../captureTab/captureLabels'

/**
 * The label is also used as the React key of its row, so no two checks in a list may share one.
 */
export interface JourneyCheck {
  label: string
  value: string
  status: 'ok' | 'warn' | 'bad'
}

/**
 * Narrows the store to the fields the verdicts rest on. The store is imported as a type only, so
 * nothing of it is loaded at run time through this module.
 */
type Capture = Pick<
  ReturnType<typeof useIngestionStore.getState>,
  | 'uploadFailures'
  | 'lastUploadResult'
  | 'uploadEnabled'
  | 'pointsReceived'
  | 'runtimeState'
  | 'sourceStatus'
  | 'lastPoint'
>

interface Situation {
  capture: Capture
  /** How many boxes the stored roadbook has; null without one. */
  itemCount: number | null
  isLog: boolean
}

/** What one should know before setting out. */
export function journeyChecks({ capture, itemCount, isLog }: Situation): JourneyCheck[] {
  // The array's order is that of the rows on the page. For the roadbook only null means missing: a
  // stored one with 0 boxes is still 'ok' and reads "已下载 · 0 个节点".
  return [
    { label: '网络链接', ...network(capture) },
    {
      label: '路书下载情况',
      ...(itemCount === null
        ? { value: '当前未下载路书', status: 'warn' as const }
        : { value: `已下载 · ${itemCount} 个节点`, status: 'ok' as const }),
    },
    { label: '数据上报检查', ...upload(capture) },
    {
      label: '系统定位',
      value: isLog ? '当前为日志导入模式' : formatConnectionHint(capture.sourceStatus.connectionHint),
      status: location(capture),
    },
  ]
}

type Verdict = Omit<JourneyCheck, 'label'>

/**
 * Failures outweigh a good last result: with one counted failure and `lastUploadResult.ok` true
 * the verdict is still 'bad'. Without any result it is 'warn', as nothing has been tried.
 */
function network({ uploadFailures, lastUploadResult }: Capture): Verdict {
  if (uploadFailures > 0) return { value: '最近一次链路连接失败', status: 'bad' }
  return lastUploadResult?.ok ? { value: '服务连接正常', status: 'ok' } : { value: '等待首次网络校验', status: 'warn' }
}

/**
 * Being switched off is tested first, as it is the user's choice and merely 'warn'. With uploading
 * off and 3 failures this line is 'warn', while `network` still says 'bad' for the same count.
 */
function upload({ uploadEnabled, uploadFailures, lastUploadResult, pointsReceived }: Capture): Verdict {
  if (!uploadEnabled) return { value: '自动上报已关闭', status: 'warn' }
  if (uploadFailures > 0) return { value: '存在上报失败记录', status: 'bad' }
  if (lastUploadResult?.ok) return { value: `最近成功同步 ${lastUploadResult.batchSize} 点`, status: 'ok' }
  return { value: pointsReceived > 0 ? '已记录，等待首次同步' : '等待产生同步样本', status: 'warn' }
}

/**
 * An error wins even over a known position. Otherwise a started source or any last point is
 * enough, so the line can be 'ok' while nothing is running.
 */
function location({ runtimeState, sourceStatus, lastPoint }: Capture): JourneyCheck['status'] {
  if (runtimeState === 'error') return 'bad'
  return sourceStatus.started || lastPoint ? 'ok' : 'warn'
}

export const countChecks = (checks: readonly JourneyCheck[], status: JourneyCheck['status']): number =>
  checks.filter((check) => check.status === status).length
