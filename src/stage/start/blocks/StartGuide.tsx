import { StyleSheet, Text, View } from 'react-native'
import { formatDistance, type StartZone } from '@/execution/roadbook/startZone'
import { Glyph } from '@/ui/Glyph'
import { fixedDarkPalette as dark } from '@/ui/theme'

const COLORS = { inside: dark.success, approaching: dark.warning, far: dark.accent }

/** The way to the start node, for starts that are driven into. */
export function StartGuide({ zone }: { zone: StartZone | null }) {
  if (!zone) {
    return (
      <View style={styles.guide}>
        <Glyph name="navigate-outline" size={56} color={dark.textMuted} />
        <Text style={styles.distance}>定位中…</Text>
        <Text style={styles.hint}>获取定位后显示到发车点的距离与方位</Text>
      </View>
    )
  }
  return (
    <View style={styles.guide}>
      <View style={{ transform: [{ rotate: `${Math.round(zone.relativeBearingDeg)}deg` }] }}>
        <Glyph name="arrow-up" size={84} color={COLORS[zone.zone]} />
      </View>
      <Text style={styles.distance}>{formatDistance(zone.distanceM)}</Text>
      <Text style={styles.hint}>
        {zone.headingReliable ? '箭头指向发车点，随车头方向转动' : '车速过低，箭头以正北朝上'}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  guide: { alignItems: 'center', gap: 6, paddingVertical: 6 },
  distance: { fontSize: 40, lineHeight: 50, fontWeight: '800', fontVariant: ['tabular-nums'], color: dark.text },
  hint: { fontSize: 13, lineHeight: 19, textAlign: 'center', color: dark.textSoft },
})
