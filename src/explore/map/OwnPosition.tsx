/*
 * Draws the user's marker around a pixel place that the parent has worked out, and keeps no state
 * of its own. The cone comes first, so that the halo and the dot lie over its tip.
 */
import { StyleSheet, View } from 'react-native'
import Svg, { Defs, LinearGradient, Path, Stop } from 'react-native-svg'

/**
 * The cone's path is written for a square of 80: its tip at 40 40 is the centre, about which the
 * square turns. Another side needs another path.
 */
const SIDE = 80
/**
 * The halo repeats this colour as 47,128,237 with its own opacity, so the two have to change
 * together.
 */
const BLUE = '#2F80ED'

interface OwnPositionProps {
  x: number
  y: number
  /**
   * Null leaves out the cone; 0 is a real heading and draws it pointing straight up.
   */
  headingDeg: number | null
}

/** The user on the map, with a cone of light in the direction of travel. */
export const OwnPosition = ({ x, y, headingDeg }: OwnPositionProps) => (
  <View style={[styles.marker, { left: x - SIDE / 2, top: y - SIDE / 2 }]}>
    {headingDeg === null ? null : (
      <Svg width={SIDE} height={SIDE} style={[styles.cone, { transform: [{ rotate: `${headingDeg}deg` }] }]}>
        <Defs>
          <LinearGradient id="cone" x1="0" y1="1" x2="0" y2="0">
            <Stop offset="0" stopColor={BLUE} stopOpacity={0.45} />
            <Stop offset="1" stopColor={BLUE} stopOpacity={0} />
          </LinearGradient>
        </Defs>
        <Path d="M40 40 20 4Q40 -5 60 4Z" fill="url(#cone)" />
      </Svg>
    )}
    <View style={styles.halo} />
    <View style={styles.dot} />
  </View>
)

const styles = StyleSheet.create({
  marker: {
    position: 'absolute',
    width: SIDE,
    height: SIDE,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  cone: { position: 'absolute', top: 0, left: 0 },
  halo: { position: 'absolute', width: 30, height: 30, borderRadius: 15, backgroundColor: 'rgba(47,128,237,0.22)' },
  dot: { width: 22, height: 22, borderRadius: 11, borderWidth: 3, borderColor: '#FFFFFF', backgroundColor: BLUE },
})
