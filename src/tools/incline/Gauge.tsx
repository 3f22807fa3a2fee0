/*
 * Shows one angle as a word for its side, a figure and a dot on a level. The sign picks the word
 * and moves the dot, while the colour and the figure follow from the size alone, so both
 * directions warn alike.
 */
import { StyleSheet, Text, View } from 'react-native'
import { placeOnScale, ToolFigure, tp } from '../toolKit'

const WARNING_DEG = 15
const DANGER_DEG = 25
/**
 * Below this the word is level, though the figure still shows the angle, such as 0.4°.
 */
const LEVEL_DEG = 0.5
/** Where the bar ends. */
const SPAN_DEG = 30

interface GaugeProps {
  label: string
  /** What a positive angle means, and what a negative one. */
  sides: [string, string]
  deg: number | null
}

function colourOf(size: number): string {
  // The higher limit has to be tested first. Both limits are included: 15 already warns and 25 is
  // already danger.
  if (size >= DANGER_DEG) return tp.dangerText
  return size >= WARNING_DEG ? tp.warningText : tp.ink
}

/** One angle of the car, with a level below it. */
export function Gauge({ label, sides, deg }: GaugeProps) {
  const size = Math.abs(deg ?? 0)
  const color = colourOf(size)
  const side = size < LEVEL_DEG ? '水平' : sides[(deg ?? 0) > 0 ? 0 : 1]
  const place = placeOnScale(deg ?? 0, SPAN_DEG)
  return (
    <View style={styles.gauge}>
      <View style={styles.head}>
        <Text style={styles.label}>{label}</Text>
        <Text style={[styles.side, { color }]}>{side}</Text>
      </View>
      <ToolFigure size={56} style={{ color }}>
        {deg === null ? '--' : `${size.toFixed(1)}°`}
      </ToolFigure>
      <View style={styles.level}>
        <View style={styles.middle} />
        {deg === null ? null : <View style={[styles.dot, { left: `${place}%`, backgroundColor: color }]} />}
      </View>
    </View>
  )
}

/**
 * The level is inset by half a dot at each end and the dot is pulled back by half its width. So
 * its centre marks the place, and at 0% or 100% it still lies within the gauge.
 */
const DOT = 18

const styles = StyleSheet.create({
  gauge: { flex: 1, gap: 4 },
  head: { flexDirection: 'row', justifyContent: 'space-between', gap: 8 },
  label: { fontSize: 15, lineHeight: 21, color: tp.textMuted },
  side: { flexShrink: 1, fontSize: 15, lineHeight: 21, fontWeight: '800' },
  level: {
    height: DOT,
    justifyContent: 'center',
    marginHorizontal: DOT / 2,
    borderRadius: DOT / 2,
    backgroundColor: tp.hairline,
  },
  middle: {
    position: 'absolute',
    left: '50%',
    width: 2,
    height: DOT + 8,
    marginLeft: -1,
    backgroundColor: tp.textMuted,
  },
  dot: { position: 'absolute', width: DOT, height: DOT, marginLeft: -DOT / 2, borderRadius: DOT / 2 },
})
