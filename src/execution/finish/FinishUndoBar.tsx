/*
 * Shows how long the finish of a stage can still be taken back, as a number and as a shrinking
 * ring, and offers the button that does so. It only displays the countdown: nothing here ends the
 * stage when the time runs out, and the host decides how long the bar stays mounted. Every redraw
 * derives both number and ring from the deadline and the current time, so a late tick can't make
 * them drift.
 */
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { Circle, Svg } from 'react-native-svg'
import { tapFeedback } from '@/ui/cues'
import { useCarStyles } from '@/ui/screen/inCar'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import { useNow } from '@/ui/useNow'
import { FINISH_UNDO_MS, undoSecondsLeft } from './finishRules'

/**
 * Several redraws a second let the ring shrink in small steps while the number changes far less
 * often.
 */
const REDRAW_EVERY_MS = 200
const RING = { size: 30, stroke: 3 }
/**
 * A stroke is drawn half inside and half outside its path. With size 30 and stroke 3 the radius is
 * 13.5, so the outer edge reaches 15 and isn't cut off by the box.
 */
const RADIUS = (RING.size - RING.stroke) / 2
/**
 * The circumference, about 84.8 here, turns a share of the time into a dash length.
 */
const LENGTH = 2 * Math.PI * RADIUS

interface FinishUndoBarProps {
  /**
   * A point in time, not a duration, in milliseconds on the same clock as useNow.
   */
  deadline: number
  onUndo: () => void
  /** Where the host puts it. */
  style?: StyleProp<ViewStyle>
}

/** Counts down to the finish and takes it back. */
export function FinishUndoBar({ deadline, onUndo, style }: FinishUndoBarProps) {
  const styles = useCarStyles(STYLES)
  const time = useNow(REDRAW_EVERY_MS)
  const seconds = undoSecondsLeft(deadline, time)
  // The share of the undo time that is left, held between 0 and 1 so a passed deadline gives an
  // empty ring. At half time it is 0.5: a dash of about 42.4 followed by a gap of the full 84.8,
  // which leaves no room for a second dash. The rotation by -90 degrees starts the arc at the top.
  const left = Math.min(1, Math.max(0, (deadline - time) / FINISH_UNDO_MS))
  const ring = { cx: RING.size / 2, cy: RING.size / 2, r: RADIUS, fill: 'none', strokeWidth: RING.stroke }

  return (
    <View style={[styles.bar, style]} accessibilityLiveRegion="polite">
      <View style={styles.ring}>
        <Svg width={RING.size} height={RING.size} style={StyleSheet.absoluteFill}>
          <Circle {...ring} stroke={palette.hairline} />
          <Circle
            {...ring}
            stroke={palette.accent}
            strokeDasharray={`${left * LENGTH} ${LENGTH}`}
            transform={`rotate(-90 ${RING.size / 2} ${RING.size / 2})`}
          />
        </Svg>
        <Text style={styles.seconds}>{seconds}</Text>
      </View>
      <View style={styles.texts}>
        <Text style={styles.title}>正在结束本赛段…</Text>
        <Text style={styles.line}>仍在采集，{seconds} 秒内可撤销</Text>
      </View>
      <Tappable
        accessibilityLabel="撤销结束"
        style={styles.undo}
        dim={0.82}
        onPress={() => {
          tapFeedback()
          onUndo()
        }}
      >
        <Text style={styles.undoLabel}>撤销</Text>
      </Tappable>
    </View>
  )
}

const STYLES = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 10,
    paddingLeft: 14,
    borderRadius: 20,
    borderWidth: 1,
    borderColor: palette.hairline,
    backgroundColor: palette.dialog,
  },
  ring: { width: RING.size, height: RING.size, alignItems: 'center', justifyContent: 'center' },
  seconds: { color: palette.text, fontSize: 13, fontWeight: '800', fontVariant: ['tabular-nums'] },
  texts: { flex: 1 },
  title: { color: palette.text, fontSize: 15, lineHeight: 21, fontWeight: '700' },
  line: { color: palette.textSoft, fontSize: 13, lineHeight: 18, fontVariant: ['tabular-nums'] },
  undo: {
    minWidth: 88,
    minHeight: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 16,
    backgroundColor: palette.accent,
  },
  undoLabel: { color: palette.onAccent, fontSize: 16, fontWeight: '800' },
})
