/*
 * Offers what can be done with a stage: view or download the roadbook, read the penalties, start,
 * go on, or see the result. Time gates lock the first three kinds of button without hiding them,
 * while the start button vanishes once the stage is begun or its start is called off. The rules
 * for starting come from mayStart, and the buttons only draw its answer.
 */
import { StyleSheet, Text, View } from 'react-native'
import { mayStart } from '@/events/mayStart'
import {
  describeUnlockBadge,
  GATE_PENALTY_VIEW,
  GATE_ROADBOOK_DOWNLOAD,
  GATE_ROADBOOK_PREVIEW,
  type GateState,
  resolveTimeGate,
} from '@/events/timeGates'
import { useIsUnderWay, useStagePlan } from '@/events/workbench/stagePlan'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import type { StageCardProps } from './stageCardProps'

/** Who is on a stage goes on, whatever has become of its start. */
const NOTHING_HEARD = { task: null }

/** What can be done with a stage now; what can't yet keeps its place under a lock. */
export function StageActions(props: StageCardProps & { isBegun: boolean }) {
  const { task, cached, downloading, now, isBegun, myStatus } = props
  const { event, stage, timeGates, clockOffsetMs } = task
  // The task from the props replaces whatever task the stored plan holds, so the start is judged
  // by the same data that the card shows.
  const plan = { ...useStagePlan(event.id, stage.id), task }
  // For a stage under way mayStart gets a plan without a task, so a start that was moved or
  // cancelled later can't hold back a driver who is already out.
  const start = mayStart(useIsUnderWay(plan) ? NOTHING_HEARD : plan, now)
  const gate = (key: string) => resolveTimeGate(timeGates[key], now, clockOffsetMs)
  // Both cases remove the start button altogether; a start that is merely too early leaves it in
  // place, locked.
  const isBlocked = start.calledOff !== null || isBegun
  // One button serves both purposes, and its gate changes with it: a phone that lacks the current
  // version is held by the download gate, not the preview gate.
  const roadbookGate = gate(cached ? GATE_ROADBOOK_PREVIEW : GATE_ROADBOOK_DOWNLOAD)
  const penaltyGate = gate(GATE_PENALTY_VIEW)
  // Finds the first gate that is locked with no time of opening, so there is nothing to count down
  // and its message is written out below. The order sets which message wins: roadbook, start,
  // penalties. The start gate is left out once the stage is begun, as its button isn't shown then.
  const shut = [roadbookGate, ...(isBegun ? [] : [start.gate]), penaltyGate].find(
    (one) => one.locked && one.remainingMs === null,
  )
  const { kind } = myStatus

  // The reason for a called-off start is held back once the stage is begun, since it no longer
  // concerns that driver.
  return (
    <View style={styles.actions}>
      <View style={styles.row}>
        <ActionButton
          half
          label={downloading ? '准备中…' : cached ? '预览路书' : '下载路书'}
          icon={cached ? 'book-outline' : 'cloud-download-outline'}
          gate={roadbookGate}
          disabled={downloading}
          onPress={props.onPreview}
        />
        <ActionButton half label="查看罚规" icon="reader-outline" gate={penaltyGate} onPress={props.onViewPenalties} />
      </View>
      {isBlocked ? null : (
        <ActionButton
          primary
          label={kind === 'rerun' ? '开始赛事（重跑）' : '开始赛事'}
          icon="flag-outline"
          gate={start.gate}
          disabled={downloading}
          onPress={props.onStart}
        />
      )}
      {shut?.locked ? <Text style={styles.note}>{shut.message}</Text> : null}
      {kind === 'completed' ? (
        <ActionButton label="查看我的成绩" icon="trophy-outline" onPress={props.onViewResult} />
      ) : null}
      {kind === 'running' ? <ActionButton primary label="继续路书" icon="play" onPress={props.onResume} /> : null}
      {start.calledOff && !isBegun ? <Text style={styles.note}>{start.calledOff.reason}</Text> : null}
    </View>
  )
}

interface ActionButtonProps {
  label: string
  icon: GlyphName
  /**
   * A button without a gate counts as open.
   */
  gate?: GateState
  primary?: boolean
  /** The button shares its line with another one. */
  half?: boolean
  disabled?: boolean
  onPress: () => void
}

/**
 * A locked button can't be pressed, shows a lock in place of its icon and may carry a badge about
 * its opening. `disabled` blocks it too, but keeps the icon and only dims the button.
 */
function ActionButton(props: ActionButtonProps) {
  const { label, icon, gate = { locked: false }, primary = false, half = false, disabled = false, onPress } = props
  // A locked primary button loses its fill but keeps its height and large label, so the layout
  // doesn't jump when the gate opens.
  const isFilled = primary && !gate.locked
  const color = gate.locked ? palette.textMuted : isFilled ? palette.onAccent : palette.text
  const badge = describeUnlockBadge(gate)
  return (
    <Tappable
      disabled={disabled || gate.locked}
      onPress={onPress}
      style={[
        styles.button,
        primary && styles.wide,
        half && styles.half,
        isFilled && styles.filled,
        disabled && styles.disabled,
      ]}
    >
      <View style={styles.labelLine}>
        <Glyph name={gate.locked ? 'lock-closed-outline' : icon} size={18} color={color} />
        <Text style={[styles.label, primary && styles.primaryLabel, { color }]}>{label}</Text>
      </View>
      {badge ? <Text style={styles.unlock}>{badge}</Text> : null}
    </Tappable>
  )
}

/**
 * `half` grows from a basis of 0, so two buttons in a row get equal widths whatever their labels.
 */
const styles = StyleSheet.create({
  actions: { gap: 10 },
  row: { flexDirection: 'row', gap: 10 },
  button: {
    minHeight: 52,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 8,
    paddingVertical: 8,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.surfaceRaised,
  },
  half: { flexGrow: 1, flexBasis: 0 },
  wide: { minHeight: 60 },
  filled: { borderColor: palette.accent, backgroundColor: palette.accent },
  disabled: { opacity: 0.7 },
  labelLine: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  label: { flexShrink: 1, fontSize: 14, lineHeight: 20, fontWeight: '700' },
  primaryLabel: { fontSize: 18, lineHeight: 25, fontWeight: '800' },
  unlock: { fontSize: 12, lineHeight: 17, color: palette.textMuted, textAlign: 'center' },
  note: { fontSize: 13, lineHeight: 19, textAlign: 'center', color: palette.textMuted },
})
