/*
 * Turns the state of a stage drive or an explore walk into the text beside the camera picture, in
 * two layouts. Both start from the same union: one flattens it into styled pieces of a single
 * line, the other into cells of label and value. Plain functions choose words and rounding, and
 * the components map over what they return. In a race, an unknown box or waypoint drops out of the
 * line, while the column keeps its cell and shows a dash.
 */
import { StyleSheet, Text, View } from 'react-native'
import { FittedText } from '@/ui/FittedText'
import { distanceText } from '@/ui/texts/distance'
import { fixedDarkPalette } from '@/ui/theme'

/** What is shown beside the live picture: the drive of a stage, or a walk along an explore route. */
export type ViewfinderHud =
  | { kind: 'race'; speedKph: number | null; seqNo: number | null; nextWaypointM: number | null }
  | { kind: 'explore'; routeName: string; nearest: { name: string; distanceM: number } | null }

const NOTHING = '—'
/** A browser makes one blank of several plain ones. */
const GAP = '\u00a0\u00a0\u00a0'

/**
 * Null means unknown and gives the dash; a speed of 0 is a real figure and reads "0".
 */
const speedText = (speedKph: number | null) => (speedKph === null ? NOTHING : String(Math.round(speedKph)))
const kilometres = (metres: number) => (metres / 1000).toFixed(2)

/** In round figures: it is read at a glance. @public */
export const formatPointDistance = (metres: number): string =>
  distanceText(Math.max(10, metres), { step: 10, wholeFrom: 10_000 })

/**
 * These names are also keys of `styles`, where HudLine looks them up. A piece without a look gets
 * no style of its own.
 */
type Look = 'strong' | 'muted'

function lineOf(hud: ViewfinderHud): [text: string, look?: Look][] {
  if (hud.kind === 'race') {
    const { speedKph, seqNo, nextWaypointM } = hud
    return [
      [speedText(speedKph), 'strong'],
      [' km/h'],
      ...(seqNo === null ? [] : lineOfFigure(`${GAP}第 `, String(seqNo), ' 格')),
      ...(nextWaypointM === null ? [] : lineOfFigure(`${GAP}下一航点 `, kilometres(nextWaypointM), ' km')),
    ]
  }
  const { routeName, nearest } = hud
  if (!nearest) return [[routeName], [`${GAP}正在定位…`, 'muted']]
  return [[routeName], ...lineOfFigure(`${GAP}离 `, nearest.name, ` ${formatPointDistance(nearest.distanceM)}`)]
}

/**
 * The middle piece alone is strong. As a const below lineOf it exists once the module has loaded,
 * so lineOf must not be called during loading.
 */
const lineOfFigure = (before: string, figure: string, after: string): [string, Look?][] => [
  [before],
  [figure, 'strong'],
  [after],
]

/** Portrait: one line above the picture. */
export const HudLine = ({ hud }: { hud: ViewfinderHud }) => (
  <View style={styles.lineBox}>
    <FittedText style={styles.line}>
      {lineOf(hud).map(([text, look], index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the speed may be the same figure as the box.
        <Text key={index} style={look && styles[look]}>
          {text}
        </Text>
      ))}
    </FittedText>
  </View>
)

/**
 * HudColumn uses the labels as React keys, so those of one hud must differ. A race gives three
 * cells whatever is unknown, which keeps the column from jumping when a figure comes or goes.
 */
function cellsOf(hud: ViewfinderHud): [label: string, value: string][] {
  if (hud.kind === 'race') {
    return [
      ['速度', speedText(hud.speedKph)],
      ['格', hud.seqNo === null ? NOTHING : String(hud.seqNo)],
      ['航点', hud.nextWaypointM === null ? NOTHING : kilometres(hud.nextWaypointM)],
    ]
  }
  const { nearest } = hud
  return [nearest ? [`离 ${nearest.name}`, formatPointDistance(nearest.distanceM)] : ['定位中', NOTHING]]
}

/** Landscape: a column beside the picture. */
export const HudColumn = ({ hud }: { hud: ViewfinderHud }) => (
  <View style={styles.column}>
    {cellsOf(hud).map(([label, value]) => (
      <View key={label} style={styles.cell}>
        <Text numberOfLines={2} style={styles.label}>
          {label}
        </Text>
        <FittedText style={styles.value}>{value}</FittedText>
      </View>
    ))}
  </View>
)

const { text, textSoft, textMuted } = fixedDarkPalette

/**
 * Tabular figures have equal widths, so the text doesn't shift while the speed changes.
 */
const styles = StyleSheet.create({
  lineBox: { flex: 1, minWidth: 0 },
  line: { fontSize: 15, lineHeight: 22, color: textSoft, fontVariant: ['tabular-nums'] },
  strong: { fontWeight: '800', color: text },
  muted: { color: textMuted },
  column: { width: 96, justifyContent: 'center', gap: 18 },
  cell: { alignItems: 'center', gap: 2 },
  label: { textAlign: 'center', fontSize: 12, lineHeight: 16, color: textSoft },
  value: {
    textAlign: 'center',
    fontSize: 24,
    lineHeight: 30,
    fontWeight: '800',
    color: text,
    fontVariant: ['tabular-nums'],
  },
})
