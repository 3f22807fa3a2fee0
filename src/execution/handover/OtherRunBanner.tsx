import { useState } from 'react'
import { isDriveOver } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { RoadBanner } from '../roadbookMode/RoadBanner'
import { BEGIN_APART, canContinue, VERSIONS_DIFFER } from './handover'
import { useOtherRun } from './otherRun'
import { beginApart, goOnWithOtherRun } from './takeOver'

/** The points wait for the driver's answer. A drive that has ended without one is a run of its own. */
export function useIsAsked(): boolean {
  const isOver = useExecutionStore((state) => isDriveOver(state.execution.status))
  return useOtherRun(({ answer }) => answer === 'offered') && !isOver
}

/** Two phones had no network, and each has begun the stage: are they one run? */
export function OtherRunBanner({ buttonFirst }: { buttonFirst: boolean }) {
  const candidate = useOtherRun((state) => state.candidate)
  const versionId = useExecutionStore((state) => state.execution.context?.roadbookVersionId ?? '')
  const [state, setState] = useState<'asked' | 'busy' | 'failed'>('asked')
  if (!candidate) return null
  const title = '这个赛段在另一台设备上还没结束'
  if (!canContinue(candidate, versionId)) {
    const text = `${VERSIONS_DIFFER}重新开始后，这台单独算一次，那台不会自动停。回答之前，数据先存在这台手机里。`
    const action = { label: BEGIN_APART, onPress: beginApart }
    return <RoadBanner tone="warn" title={title} text={text} action={action} buttonFirst={buttonFirst} />
  }
  const goOn = async () => {
    setState('busy')
    if (!(await goOnWithOtherRun())) setState('failed')
  }
  const text =
    state === 'failed'
      ? '没有取到已过的航点，请再试一次。'
      : `那台已过 ${candidate.passedCount} 个航点。接着跑后算同一次，那台自动停。回答之前，数据先存在这台手机里。`
  const action = { label: '接着跑', onPress: state === 'busy' ? null : () => void goOn() }
  return <RoadBanner tone="warn" title={title} text={text} action={action} buttonFirst={buttonFirst} />
}
