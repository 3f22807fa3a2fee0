/*
 * Draws the card at the top of the level page from one `LevelDetail`. From top to bottom it shows
 * the climb or a single badge, the level with its name, the points, the bar towards the next level
 * and what is still missing. The two lower parts are components of their own that read the same
 * detail, and each has its own wording for the highest level, which is marked by a null
 * `nextLevel`.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { CARD, PILL, palette } from '@/ui/theme'
import { LevelAltitude } from './LevelAltitude'
import { LevelBadge } from './LevelBadge'
import { type LevelDetail, nextLevelStep } from './levelDetail'
import { formatXp } from './levelSummary'

/** Where the user stands, and what the next level takes. */
export function LevelHero({ detail }: { detail: LevelDetail }) {
  const { level, name, xp, steps, progress, iconUrl, coBuilder } = detail
  // A climb needs at least two levels to lead anywhere. With one or none the user's badge stands
  // alone, larger than elsewhere.
  return (
    <View style={styles.card}>
      {steps.length > 1 ? (
        <View style={styles.climb}>
          <LevelAltitude steps={steps} level={level} progress={progress} />
        </View>
      ) : (
        <LevelBadge level={level} size={104} iconUrl={iconUrl} />
      )}
      <View style={styles.title}>
        <Text style={styles.level}>Lv.{level}</Text>
        <Text role="heading" style={styles.name}>
          {name}
        </Text>
      </View>
      {coBuilder && (
        <View style={styles.coBuilder}>
          <Glyph name="trail-sign" size={13} color={palette.accentText} />
          <Text style={styles.coBuilderLabel}>路线共建者 · 你贡献的路线被采纳了</Text>
        </View>
      )}
      <Text style={styles.points}>
        <Text style={styles.xp}>{formatXp(xp)}</Text> 探索值
      </Text>
      <LevelProgress detail={detail} />
      <NextLevel detail={detail} />
    </View>
  )
}

/** Even at the start there is something to see. */
const SHORTEST_FILL_PERCENT = 2

/**
 * Shows the way through the current level, not through all of them: its left end is this level and
 * its right end the next.
 */
function LevelProgress({ detail }: { detail: LevelDetail }) {
  const { level, name, nextLevel, nextLevelName, nextLevelXp } = detail
  // Rounded once and used for both label and bar: a progress of 0.3 gives 30, and 0.004 gives 0.
  const percent = Math.round(detail.progress * 100)
  // Screen readers get the true percentage, only the drawn bar has a minimum: at 0 the label says
  // 0% while the bar is 2% wide. A missing name of the next level becomes an empty text, since the
  // template would otherwise print the word null.
  return (
    <View style={styles.progress}>
      <View
        accessible
        role="progressbar"
        aria-label={`当前等级进度 ${percent}%`}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percent}
        style={styles.bar}
      >
        <View style={[styles.fill, { width: `${Math.max(percent, SHORTEST_FILL_PERCENT)}%` }]} />
      </View>
      <View style={styles.ends}>
        <Text style={styles.end}>
          Lv.{level} {name}
        </Text>
        <Text style={[styles.end, styles.endRight]}>
          {nextLevel === null ? '已满级' : `Lv.${nextLevel} ${nextLevelName ?? ''} · ${formatXp(nextLevelXp ?? 0)}`}
        </Text>
      </View>
    </View>
  )
}

function NextLevel({ detail }: { detail: LevelDetail }) {
  const { nextLevel, nextLevelName, xpToNext } = detail
  // Either value being null counts as the highest level. The check also narrows both types, so the
  // lines below can rely on numbers.
  if (nextLevel === null || xpToNext === null) {
    return (
      <View style={styles.next}>
        <Glyph name="ribbon" size={24} color={palette.accent} />
        <Text style={[styles.nextTexts, styles.nextLine]}>已经是最高等级，感谢你走过的每一段路。</Text>
      </View>
    )
  }
  // The next level's step may not be found. The badge is then drawn without a picture and the
  // reward is left out, while the line about the missing points still stands.
  const step = nextLevelStep(detail)
  // With 3,460 points and 1,540 missing this reads 再得 1,540 探索值，升到 Lv.6. The number is a nested
  // `Text`, so it gets its own weight and still wraps with the sentence.
  return (
    <View style={styles.next}>
      <LevelBadge level={nextLevel} size={40} iconUrl={step?.iconThumbUrl} />
      <View style={styles.nextTexts}>
        <Text style={styles.nextLine}>
          再得 <Text style={styles.missing}>{formatXp(xpToNext)}</Text> 探索值，升到 Lv.{nextLevel} {nextLevelName}
        </Text>
        {step?.reward && <Text style={styles.reward}>升级奖励：{step.reward}</Text>}
      </View>
    </View>
  )
}

/**
 * The -16 of `climb` cancels the card's padding of 16, so the two change together. `overflow:
 * 'hidden'` on `bar` keeps the fill within the rounded ends. `name` and `coBuilderLabel` may
 * shrink, so long texts wrap inside the card, and `nextTexts` takes the width the badge leaves.
 */
const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: 14, padding: 16, borderRadius: 28, ...CARD },
  // The ground runs on to the card's borders.
  climb: { alignSelf: 'stretch', marginHorizontal: -16 },
  title: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    marginTop: 8,
  },
  level: { ...PILL, paddingHorizontal: 10, paddingVertical: 3, fontSize: 13, lineHeight: 18 },
  name: { flexShrink: 1, fontSize: 28, lineHeight: 36, fontWeight: '900', color: palette.text },
  coBuilder: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 999,
    backgroundColor: palette.accentSoft,
  },
  coBuilderLabel: { flexShrink: 1, fontSize: 12, lineHeight: 17, fontWeight: '700', color: palette.accentText },
  points: { fontSize: 13, color: palette.textMuted },
  xp: { fontSize: 32, lineHeight: 38, fontWeight: '800', fontVariant: ['tabular-nums'], color: palette.text },
  progress: { alignSelf: 'stretch', gap: 8 },
  bar: { height: 8, borderRadius: 4, overflow: 'hidden', backgroundColor: palette.surfaceRaised },
  fill: { height: '100%', borderRadius: 4, backgroundColor: palette.accent },
  ends: { flexDirection: 'row', justifyContent: 'space-between', gap: 12 },
  end: { flexShrink: 1, fontSize: 12, lineHeight: 17, color: palette.textMuted },
  endRight: { textAlign: 'right' },
  next: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    marginTop: 2,
    padding: 12,
    borderRadius: 18,
    backgroundColor: palette.surfaceDeep,
  },
  nextTexts: { flex: 1, gap: 3 },
  nextLine: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  missing: { fontWeight: '800', color: palette.accentText },
  reward: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
