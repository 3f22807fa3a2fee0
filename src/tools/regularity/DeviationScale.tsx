/*
 * Draws a deviation as a marker on a bar, with a band for being on time and a line in the middle.
 * The places are percentages of the width, so the bar needs no measuring. Without a deviation the
 * marker is left out and the rest stays.
 */
import { StyleSheet, View } from 'react-native'
import { TONES, tp } from '../toolKit'
import { ON_TIME_BAND, scalePlace } from './readings'

interface DeviationScaleProps {
  /** Null before the start. */
  deviationMs: number | null
  colour: string
}

/** A scale of ten seconds to each side; a crew that is ahead stands on the left. */
export const DeviationScale = ({ deviationMs, colour }: DeviationScaleProps) => (
  <View style={styles.scale}>
    <View style={[styles.band, { left: `${ON_TIME_BAND.left}%`, width: `${ON_TIME_BAND.width}%` }]} />
    <View style={styles.middle} />
    {deviationMs === null ? null : (
      <View style={[styles.marker, { left: `${scalePlace(deviationMs)}%`, backgroundColor: colour }]} />
    )}
  </View>
)

const HEIGHT = 18

/**
 * Negative margins of half the width put the centre of marker and middle line on their percentage.
 */
const styles = StyleSheet.create({
  scale: { height: HEIGHT, borderRadius: HEIGHT / 2, overflow: 'hidden', backgroundColor: tp.hairline },
  band: { position: 'absolute', height: HEIGHT, backgroundColor: TONES.ok.line },
  middle: {
    position: 'absolute',
    left: '50%',
    width: 2,
    height: HEIGHT,
    marginLeft: -1,
    backgroundColor: tp.textMuted,
  },
  marker: { position: 'absolute', width: 10, height: HEIGHT, marginLeft: -5, borderRadius: 5 },
})
