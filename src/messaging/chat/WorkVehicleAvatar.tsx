/*
 * Draws a van on a coloured disc as SVG, with a small badge over its lower right corner.
 * `workVehicleStyle` turns the role into label, colour and glyph; the drawing uses a box of 100 by
 * 100 units and scales to `size`.
 */
import { StyleSheet, View } from 'react-native'
import Svg, { Circle, Path, Rect } from 'react-native-svg'
import { Glyph } from '@/ui/Glyph'
import { workVehicleStyle } from './workVehicles'

/**
 * The x of both wheel centres, used once for the tyres and once for the hubs.
 */
const WHEELS = [32, 70]
const BODY = 'M16 72 V44 A6 6 0 0 1 22 38 H56 A6 6 0 0 1 61 40.6 L70 52 H80 A6 6 0 0 1 86 58 V72 Z'
/** The part of the disc below the road's edge. */
const ROAD = 'M8.6 78 A50 50 0 0 0 91.4 78 Z'

/** The vehicle of somebody who works for the event, in the colour of their task. */
export function WorkVehicleAvatar({ serviceRole, size }: { serviceRole: string; size: number }) {
  const { label, color, glyph } = workVehicleStyle(serviceRole)
  // A badge takes 42 % of the picture but at least 14: a size of 40 gives 16.8, so 17, while 30
  // would give 12.6 and gets 14.
  const badge = Math.round(Math.max(14, size * 0.42))
  // Later shapes cover earlier ones, so the wheels must follow the body, and the window is a patch
  // in the disc's colour.
  return (
    <View role="img" aria-label={`${label}车辆`} style={{ width: size, height: size }}>
      <Svg width={size} height={size} viewBox="0 0 100 100">
        <Circle cx={50} cy={50} r={50} fill={color} />
        <Path d={ROAD} fill="rgba(0, 0, 0, 0.22)" />
        <Path d={BODY} fill="#FFFFFF" />
        <Path d="M57 43 H61 L67 52 H57 Z" fill={color} />
        {WHEELS.map((x) => (
          <Circle key={x} cx={x} cy={74} r={9} fill="#1A1A1A" />
        ))}
        {WHEELS.map((x) => (
          <Circle key={x} cx={x} cy={74} r={3.5} fill="#FFFFFF" />
        ))}
        <Rect x={30} y={32} width={14} height={6} fill="#FFFFFF" />
      </Svg>
      <View style={[styles.badge, { width: badge, height: badge, borderRadius: badge / 2, backgroundColor: color }]}>
        <Glyph name={glyph} size={Math.round(badge * 0.62)} color="#FFFFFF" />
      </View>
    </View>
  )
}

/**
 * The badge reaches 3 beyond the picture on two sides, so a parent that clips would cut it.
 */
const styles = StyleSheet.create({
  badge: {
    position: 'absolute',
    right: -3,
    bottom: -3,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: '#0B0B0B',
  },
})
