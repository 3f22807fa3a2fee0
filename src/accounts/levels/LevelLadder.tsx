/*
 * Lists the levels as rungs joined by a rail of badges. `ShortList` first shows the window that
 * `stepWindow` cuts around the user's level and then, on request, all of them. Each rung is in one
 * of three states, passed, current or ahead, which sets its badge, colours and marks.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { PILL, palette } from '@/ui/theme'
import { LevelBadge } from './LevelBadge'
import { type LevelStep, stepWindow } from './levelDetail'
import { formatXp } from './levelSummary'
import { ShortList } from './ShortList'

/** All levels with what they take and bring, at first those around the user's own. */
export const LevelLadder = ({ steps, level }: { steps: LevelStep[]; level: number }) => (
  <ShortList
    items={steps}
    preview={stepWindow(steps, level)}
    unit="级"
    row={(step, { last }) => <Rung key={step.level} step={step} own={step.level === level} last={last} />}
  />
)

/**
 * Keyed by level and not by index: the window may begin in the middle, so an index would mean
 * another level once the list is open. `last` refers to what is visible, so the lowest rung of the
 * window gains its connector when the list opens.
 */
function Rung({ step, own, last }: { step: LevelStep; own: boolean; last: boolean }) {
  // `reached` comes with the step, while `own` is worked out from the user's level. The current
  // level is normally both, so marks for passed levels ask for `reached && !own`.
  const { level, name, xp, reward, reached } = step
  // The connector leads down to the following rung and is coloured only when that one is reached
  // too. For a user on level 5 the piece from 4 to 5 is coloured and the one from 5 to 6 is not.
  return (
    <View style={styles.rung}>
      <View style={styles.rail}>
        <LevelBadge level={level} size={40} dimmed={!reached} iconUrl={step.iconThumbUrl} />
        {!last && <View style={[styles.connector, reached && !own && styles.walked]} />}
      </View>
      <View style={[styles.body, !last && styles.separated]}>
        <View style={styles.head}>
          <Text style={[styles.level, !reached && styles.ahead]}>Lv.{level}</Text>
          <Text numberOfLines={1} style={[styles.name, !reached && styles.ahead]}>
            {name}
          </Text>
          {own && <Text style={styles.own}>当前</Text>}
          <View style={styles.space} />
          {reached && !own && <Glyph name="checkmark-circle" size={15} color={palette.successText} />}
          <Text style={styles.xp}>{formatXp(xp)}</Text>
        </View>
        {reward && (
          <View style={styles.reward}>
            <Glyph name="gift-outline" size={14} color={palette.textMuted} />
            <Text style={styles.rewardText}>{reward}</Text>
          </View>
        )}
      </View>
    </View>
  )
}

/**
 * The negative margin draws the next rung up by 12. The rail is as tall as the body beside it and
 * `connector` fills what the badge leaves, so it also spans a reward of several lines. `space`
 * pushes the check mark and the points to the right; a long name is cut before the 当前 tag gives
 * way.
 */
const styles = StyleSheet.create({
  rung: { flexDirection: 'row', gap: 12, marginBottom: -12 },
  rail: { alignItems: 'center', gap: 4 },
  connector: { flex: 1, width: 2, minHeight: 10, marginBottom: 4, borderRadius: 1, backgroundColor: palette.hairline },
  walked: { backgroundColor: palette.accent },
  body: { flex: 1, gap: 6, paddingTop: 10, paddingBottom: 16 },
  separated: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: palette.border },
  head: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  level: { fontSize: 13, lineHeight: 20, fontWeight: '800', color: palette.accentText },
  name: { flexShrink: 1, fontSize: 15, lineHeight: 20, fontWeight: '700', color: palette.text },
  ahead: { color: palette.textMuted },
  own: { ...PILL, flexShrink: 0, paddingHorizontal: 7, fontSize: 11, lineHeight: 18, fontWeight: '700' },
  space: { flex: 1 },
  xp: { fontSize: 13, lineHeight: 20, fontVariant: ['tabular-nums'], color: palette.textMuted },
  reward: { flexDirection: 'row', alignItems: 'flex-start', gap: 6 },
  rewardText: { flex: 1, marginTop: -2, fontSize: 13, lineHeight: 19, color: palette.textSoft },
})
