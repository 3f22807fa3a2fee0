import { StyleSheet, Text, View } from 'react-native'
import { formatPointDistance } from '@/explore/rules/tripTexts'
import { fixedDarkPalette } from '@/ui/theme'

/** What is shown beside the live picture: the drive of a stage, or a walk along an explore route. */
export type ViewfinderHud =
  | { kind: 'race'; speedKph: number | null; seqNo: number | null; nextWaypointM: number | null }
  | { kind: 'explore'; routeName: string; nearest: { name: string; distanceM: number } | null }

const NOTHING = '—'
const GAP = '   '

const speedText = (speedKph: number | null) => (speedKph === null ? NOTHING : String(Math.round(speedKph)))
const kilometres = (metres: number) => (metres / 1000).toFixed(2)

/** Portrait: one line above the picture. */
export function HudLine({ hud }: { hud: ViewfinderHud }) {
  return (
    <Text numberOfLines={1} style={styles.line}>
      {hud.kind === 'race' ? (
        <>
          <Text style={styles.strong}>{speedText(hud.speedKph)}</Text>
          {' km/h'}
          {hud.seqNo === null ? null : (
            <>
              {`${GAP}第 `}
              <Text style={styles.strong}>{hud.seqNo}</Text>
              {' 格'}
            </>
          )}
          {hud.nextWaypointM === null ? null : (
            <>
              {`${GAP}下一航点 `}
              <Text style={styles.strong}>{kilometres(hud.nextWaypointM)}</Text>
              {' km'}
            </>
          )}
        </>
      ) : (
        <>
          {hud.routeName}
          {hud.nearest ? (
            <>
              {`${GAP}离 `}
              <Text style={styles.strong}>{hud.nearest.name}</Text>
              {` ${formatPointDistance(hud.nearest.distanceM)}`}
            </>
          ) : (
            <Text style={styles.muted}>{`${GAP}正在定位…`}</Text>
          )}
        </>
      )}
    </Text>
  )
}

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
        <Text numberOfLines={1} adjustsFontSizeToFit style={styles.value}>
          {value}
        </Text>
      </View>
    ))}
  </View>
)

const { text, textSoft, textMuted } = fixedDarkPalette

const styles = StyleSheet.create({
  line: { flex: 1, fontSize: 15, lineHeight: 22, color: textSoft, fontVariant: ['tabular-nums'] },
  strong: { fontWeight: '800', color: text },
  muted: { color: textMuted },
  column: { width: 96, justifyContent: 'center', gap: 18 },
  cell: { alignItems: 'center', gap: 2 },
  label: { textAlign: 'center', fontSize: 12, lineHeight: 16, color: textSoft },
  value: { fontSize: 24, lineHeight: 30, fontWeight: '800', color: text, fontVariant: ['tabular-nums'] },
})
