/*
 * Draws the icon for a way of travelling as a set of stroked outlines in the given colour. The
 * table maps a code to path strings, with `circle` writing round parts as two half arcs so that
 * everything is a path. `ModeIcon` gives each string its own `Path`, and a code without drawings
 * gets a compass glyph.
 */
import Svg, { Path } from 'react-native-svg'
import { ofTable } from '@/server/readers'
import { Glyph } from '@/ui/Glyph'

// Line drawings on a grid of 24 by 24. Vehicles and people head to the right.

const circle = (cx: number, cy: number, r: number) =>
  `M${cx - r} ${cy} a${r} ${r} 0 1 0 ${2 * r} 0 a${r} ${r} 0 1 0 ${-2 * r} 0`

/**
 * Parts are placed to meet: the car's front wheel at x 17 with radius 2.1 spans 14.9 to 19.1, just
 * where the sill ends and the body's outline stops. Moving or resizing a wheel means adjusting
 * those ends too. The strings also serve as React keys, so one drawing must not contain the same
 * string twice.
 */
const DRAWINGS: Record<string, string[]> = {
  drive_car: [
    'M4.9 16.4 H3.2 A1.2 1.2 0 0 1 2 15.2 V13 a1.8 1.8 0 0 1 1.5 -1.8 L6.4 10.7 L8.9 7.5 a2 2 0 0 1 1.6 -.8 h3.7 a2 2 0 0 1 1.5 .7 L18.5 10.7 L20.6 11.2 A1.8 1.8 0 0 1 22 13 v2.2 a1.2 1.2 0 0 1 -1.2 1.2 H19.1',
    'M9.1 16.4 H14.9',
    'M6.4 10.7 H18.5',
    'M12.3 6.7 V10.7',
    circle(7, 16.6, 2.1),
    circle(17, 16.6, 2.1),
  ],
  drive_offroad: [
    'M3 14.4 V7.6 A1.4 1.4 0 0 1 4.4 6.2 H12.4 a1.4 1.4 0 0 1 1.2 .7 L15.4 10.2 H20.2 A1.4 1.4 0 0 1 21.6 11.6 V14.4',
    'M10.2 16.2 H13.8',
    'M3 10.2 H15.4',
    'M8.8 6.2 V10.2',
    'M17.6 10.2 V4.2 H19.4',
    circle(6.7, 16.7, 3.1),
    circle(17.3, 16.7, 3.1),
  ],
  moto_adv: [
    circle(5.4, 16.2, 3.4),
    circle(18.6, 16.2, 3.4),
    'M5.4 16.2 L9.4 13 L12.2 16.2 L15.9 11.4',
    'M4.2 10.4 H9 L10.6 9 H14.6 L15.9 11.4 L9.4 13 L8 10.4',
    'M18.6 16.2 L14.9 7.2',
    'M13 6.6 L14.9 7.2 L16.2 6',
  ],
  bike_road: [
    circle(5.4, 15.8, 3.7),
    circle(18.6, 15.8, 3.7),
    'M5.4 15.8 L9.4 9.8 H15.8 L11.4 15.8 Z',
    'M11.4 15.8 L8.6 7.4',
    'M7 7.4 H10.2',
    'M18.6 15.8 L15.2 7.2 H17.2 a1.2 1.2 0 0 1 0 2.4',
  ],
  hike: [
    circle(12.6, 4, 1.8),
    'M11.9 8 L11 13.2 L13.8 16 L14.4 20.6',
    'M11 13.2 L9.6 17 L7 20.6',
    'M11.9 8.2 L14 11 L17 11.6',
    'M9.6 8 a2 2 0 0 0 -1.8 1.7 L7.5 12.4',
    'M16.8 9.4 L18.4 20.6',
  ],
  trail_run: [
    circle(15.2, 4, 1.8),
    'M13.4 8 L10.8 13 L14.6 15.4 L13.8 20.4',
    'M10.8 13 L8.8 16.6 H4.6',
    'M7 10.8 L9.2 8 H13.4 L15.8 11 L19 10',
  ],
  rv_camp: [
    'M4.8 16.6 H3.4 A1.4 1.4 0 0 1 2 15.2 V7 A1.6 1.6 0 0 1 3.6 5.4 H16.4 A1.6 1.6 0 0 1 18 7 V9.4 L20.9 12 A3 3 0 0 1 22 14.2 V15.4 A1.2 1.2 0 0 1 20.8 16.6 H19.2',
    'M9.2 16.6 H14.8',
    'M5.2 8.6 H10.4 V11.8 H5.2 Z',
    'M13.8 9.4 H18',
    'M13.8 9.4 V13',
    circle(7, 16.8, 2.2),
    circle(17, 16.8, 2.2),
  ],
  city_walk: [
    'M2 20.4 H22',
    'M4.2 20.4 V11.2 H9',
    'M9 20.4 V4 H15 V20.4',
    'M15 8.6 H19.8 V20.4',
    'M12 7.6 V8.8 M12 12 V13.2 M12 16.4 V20.4',
  ],
}

export function ModeIcon({ code, color }: { code: string; color: string }) {
  const lines = ofTable(DRAWINGS, code)
  if (!lines) return <Glyph name="compass-outline" size={28} color={color} />
  // The grid of 24 is shown at 30, so the stroke of 1.6 comes out 2 wide. Nothing is filled, which
  // leaves shapes closed with Z as outlines.
  return (
    <Svg width={30} height={30} viewBox="0 0 24 24">
      {lines.map((d) => (
        <Path key={d} d={d} fill="none" stroke={color} strokeWidth={1.6} strokeLinecap="round" strokeLinejoin="round" />
      ))}
    </Svg>
  )
}
