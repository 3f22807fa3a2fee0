/*
 * Lists for each constellation how many satellites take part in the fix and how many are visible,
 * as the clock store last heard. The rows come from a fixed table, so without any reading they
 * stay in place and show 0/0. The bars compare the constellations with each other, not with a
 * fixed maximum.
 */
import { StyleSheet, Text, View } from 'react-native'
import { MONO, Panel, tp } from '../toolKit'
import { useClockStore } from './clockStore'

/**
 * Each pair holds the label and the key under which the counts are looked up.
 */
const CONSTELLATIONS = [
  ['北斗', 'beidou'],
  ['GPS', 'gps'],
  ['GLONASS', 'glonass'],
  ['Galileo', 'galileo'],
  ['QZSS', 'qzss'],
] as const

/** What the receiver hears of each constellation. */
export function SatellitePanel() {
  const satellites = useClockStore((state) => state.satellites)
  const rows = CONSTELLATIONS.map(([name, key]) => ({
    name,
    used: satellites?.used[key] ?? 0,
    visible: satellites?.visible[key] ?? 0,
  }))
  // At least 1, or with nothing in view the width would be 0 / 0, which is NaN. Counts of 12, 6
  // and 0 give 100%, 50% and 0%.
  const most = Math.max(1, ...rows.map(({ visible }) => visible))
  return (
    <Panel style={styles.panel}>
      <Text style={styles.title}>可见卫星（参与定位 / 可见）</Text>
      {rows.map(({ name, used, visible }) => (
        <View key={name} style={styles.row}>
          <Text style={styles.name}>{name}</Text>
          <View style={styles.track}>
            <View style={[styles.bar, { width: `${(100 * visible) / most}%` }]} />
          </View>
          <Text style={styles.count}>
            {used}/{visible}
          </Text>
        </View>
      ))}
    </Panel>
  )
}

/**
 * Name and count have fixed widths, so the tracks are equally long and their bars can be compared.
 */
const styles = StyleSheet.create({
  panel: { gap: 8 },
  title: { fontSize: 14, lineHeight: 20, color: tp.textMuted },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  name: { width: 78, fontSize: 15, lineHeight: 21, color: tp.text },
  track: { flex: 1, height: 8, borderRadius: 4, overflow: 'hidden', backgroundColor: tp.hairlineSoft },
  bar: { height: 8, borderRadius: 4, backgroundColor: tp.success },
  count: { ...MONO, width: 58, fontSize: 15, lineHeight: 21, textAlign: 'right', color: tp.text },
})
