import { timeOf } from '@/ui/texts/localTime'
import type { TimeGate } from './stageTasks'

// What the organiser opens to a stage's entrants, and when. A gate with a known opening time opens by itself at that
// moment of the server's clock, without network as well.

export const GATE_ROADBOOK_DOWNLOAD = 'roadbook.download'
export const GATE_ROADBOOK_PREVIEW = 'roadbook.preview'
export const GATE_STAGE_START = 'stage.start'
export const GATE_PENALTY_VIEW = 'penalty.view'
export const GATE_PHOTO_CAPTURE = 'photo.capture'

export type GateState =
  | { locked: false }
  /** `remainingMs` is null while nobody knows when the gate opens. */
  | { locked: true; remainingMs: number | null; message: string }

type MaybeGate = TimeGate | null | undefined

/** A stage without the gate is open. */
export function resolveTimeGate(gate: MaybeGate, now: number, clockOffsetMs: number): GateState {
  if (!gate || gate.allowed) return { locked: false }
  const message = gate.message || '暂未开放，请联系活动组织者。'
  const opensAt = gate.reason === 'not_yet_open' ? timeOf(gate.opensAt) : null
  if (opensAt === null) return { locked: true, remainingMs: null, message }
  const remainingMs = opensAt - (now + clockOffsetMs)
  return remainingMs <= 0 ? { locked: false } : { locked: true, remainingMs, message }
}

/** Taking photos is the one thing that a stage without the gate doesn't offer at all. */
export const resolvePhotoGate = (
  gate: MaybeGate,
  now: number,
  clockOffsetMs: number,
): { visible: false } | { visible: true; gate: GateState } =>
  !gate || gate.reason === 'not_enabled'
    ? { visible: false }
    : { visible: true, gate: resolveTimeGate(gate, now, clockOffsetMs) }

export function formatUnlockIn(ms: number): string {
  const seconds = Math.max(1, Math.ceil(ms / 1000))
  if (seconds < 60) return `${seconds} 秒后`
  const minutes = Math.ceil(seconds / 60)
  if (minutes < 60) return `${minutes} 分钟后`
  const parts = [
    [Math.floor(minutes / 1440), '天'],
    [Math.floor((minutes % 1440) / 60), '小时'],
    [minutes % 60, '分钟'],
  ] as const
  return `${parts.flatMap(([count, unit]) => (count ? [`${count} ${unit}`] : [])).join(' ')}后`
}

export const describeUnlockBadge = (state: GateState): string | null =>
  state.locked && state.remainingMs !== null ? `${formatUnlockIn(state.remainingMs)}解锁` : null

/** `verb` is what the gate keeps shut, such as "下载". */
export function describeLockedGate(state: GateState, verb: string): string | null {
  if (!state.locked) return null
  return state.remainingMs === null ? state.message : `${formatUnlockIn(state.remainingMs)}可${verb}`
}
