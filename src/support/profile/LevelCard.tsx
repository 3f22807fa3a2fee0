/*
 * Draws one pressable row from a level summary: badge, level number and name, a progress bar and a
 * line of text on the progress. It keeps no state; the caller decides what a press does.
 */
import { StyleSheet, Text, View } from 'react-native'
import { LevelBadge } from '@/accounts/levels/LevelBadge'
import { describeLevelProgress, type LevelSummary } from '@/accounts/levels/levelSummary'
import { Glyph } from '@/ui/Glyph'
import { CardRow, palette } from '@/ui/screenKit'

/** The exploration level in short; a press leads to all of it. */
export function LevelCard({ level, onPress }: { level: LevelSummary; onPress: () => void }) {
  // The bar takes progress as a fraction and rounds it to whole percents: 0.426 becomes a width of
  // 43%. The label on the row names level and number together, and the profile's test finds the
  // button by how that label begins, so the two have to change together. The co-builder tag takes
  // no room when the flag is off.
  return (
    <CardRow aria-label={`探索等级 Lv.${level.level} ${level.name}`} onPress={onPress}>
      <LevelBadge level={level.level} size={44} iconUrl={level.iconThumbUrl} />
      <View style={styles.body}>
        <View style={styles.titleLine}>
          <Text style={styles.number}>{`Lv.${level.level}`}</Text>
          <Text numberOfLines={1} style={styles.name}>
            {level.name}
          </Text>
          {level.coBuilder ? (
            <View style={styles.coBuilder}>
              <Glyph name="trail-sign" size={11} color={palette.accentText} />
              <Text style={styles.coBuilderLabel}>路线共建者</Text>
            </View>
          ) : null}
        </View>
        <View style={styles.track}>
          <View style={[styles.fill, { width: `${Math.round(level.progress * 100)}%` }]} />
        </View>
        <Text style={styles.progress}>{describeLevelProgress(level)}</Text>
      </View>
      <Glyph name="chevron-forward" size={16} color={palette.textMuted} />
    </CardRow>
  )
}

/**
 * The fill has the height and radius of its track, and the track hides what goes beyond its
 * rounded ends. The name may shrink and is cut after one line, while the line itself wraps, so the
 * co-builder tag can move below a long name.
 */
const styles = StyleSheet.create({
  body: { flex: 1, gap: 7 },
  titleLine: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 7 },
  number: { fontSize: 16, lineHeight: 22, fontWeight: '800', color: palette.text },
  name: { flexShrink: 1, fontSize: 15, lineHeight: 22, fontWeight: '700', color: palette.textSoft },
  coBuilder: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 3,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: 9,
    backgroundColor: palette.accentSoft,
  },
  coBuilderLabel: { fontSize: 11, lineHeight: 15, fontWeight: '700', color: palette.accentText },
  track: { height: 6, overflow: 'hidden', borderRadius: 3, backgroundColor: palette.surfaceRaised },
  fill: { height: 6, borderRadius: 3, backgroundColor: palette.accent },
  progress: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
})
