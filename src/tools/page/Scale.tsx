import { StyleSheet, View } from 'react-native'
import { TONES, tp } from './toolPalette'

/** Where a value stands between the two ends of a scale, from 0 to 100. */
export const placeOnScale = (value: number, span: number): number =>
  50 + (Math.min(span, Math.max(-span, value)) * 50) / span

interface ScaleProps {
  /** Null where there is none yet. */
  value: number | null
  /** How far the scale reaches to each side of its middle, and how much of that is good. */
  span: number
  tolerance: number
  colour: string
  height?: number
}

/** A scale whose middle is the target, with a marker for where one is. */
export function Scale({ value, span, tolerance, colour, height = 18 }: ScaleProps) {
  const left = placeOnScale(-tolerance, span)
  const width = height - 8
  const marker = { width, marginLeft: -width / 2, borderRadius: width / 2, backgroundColor: colour }
  return (
    <View style={[styles.scale, { height, borderRadius: height / 2 }]}>
      <View style={[styles.band, { left: `${left}%`, width: `${100 - 2 * left}%` }]} />
      <View style={styles.middle} />
      {value === null ? null : <View style={[styles.marker, marker, { left: `${placeOnScale(value, span)}%` }]} />}
    </View>
  )
}

const styles = StyleSheet.create({
  scale: { overflow: 'hidden', backgroundColor: tp.hairline },
  band: { position: 'absolute', height: '100%', backgroundColor: TONES.ok.line },
  middle: {
    position: 'absolute',
    left: '50%',
    width: 2,
    height: '100%',
    marginLeft: -1,
    backgroundColor: tp.textMuted,
  },
  marker: { position: 'absolute', height: '100%' },
})
