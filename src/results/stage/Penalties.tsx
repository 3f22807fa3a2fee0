/*
 * Shows what was added to or taken from a stage time: penalties that stand, then manual rulings,
 * then revoked penalties, and last the people to ask. Revoked penalties keep a card but are left
 * out of the count in the title. The cards only display the values they are given and add up no
 * times.
 */
import { StyleSheet, Text, View } from 'react-native'
import { openLink } from '@/platform/otherApps/links'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { CARD, palette } from '@/ui/theme'
import { formatDateTimeMs, formatPenalty } from '../resultFormats'
import { MONO, PUBLISH_BLUE } from '../resultsKit'
import type { AdjustmentItem, PenaltyItem, ResultContact, StageResultDetail } from '../stageResultDetail'
import { Fact, Section } from './sections'

/** Every penalty and ruling with its reason, and whom to ask about it. */
export function Penalties({ detail }: { detail: StageResultDetail }) {
  const { penalties, adjustments, contacts } = detail
  // The order within each list stays as it came; the split just moves the revoked ones to the end.
  const valid = penalties.filter((penalty) => !penalty.revoked)
  const revoked = penalties.filter((penalty) => penalty.revoked)
  // With two standing penalties, one ruling and one revoked penalty the title counts 3, though
  // four cards are shown.
  const counted = valid.length + adjustments.length
  // Revoked ones matter here: if there is nothing but a revoked penalty, the title has no count,
  // yet the line saying that there are no penalties must not appear, and the contacts must.
  const hasAny = counted + revoked.length > 0
  // Called once for each list. Both lists use keys from 0 on, which don't clash because React
  // keeps the keys of separate child arrays apart. The cards hold no state, so an index is enough
  // as a key.
  const cards = (items: PenaltyItem[]) =>
    items.map((item, index) => (
      // Two penalties can be alike in every word.
      // biome-ignore lint/suspicious/noArrayIndexKey: a card is its place
      <PenaltyCard key={index} item={item} />
    ))
  return (
    <Section title="判罚明细" count={counted > 0 ? `${counted} 项` : undefined}>
      {hasAny ? null : <Text style={styles.muted}>本赛段没有判罚。</Text>}
      {cards(valid)}
      {adjustments.map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: see above
        <AdjustmentCard key={index} item={item} />
      ))}
      {cards(revoked)}
      {hasAny ? <Contacts contacts={contacts} /> : null}
    </Section>
  )
}

/** @public */
export function PenaltyCard({ item }: { item: PenaltyItem }) {
  // A revoked penalty still shows its original amount, struck through, with a line below saying
  // that it counts as 0; a missing note is replaced by a general one. The optional parts are left
  // out when empty, and the rationale sits inside the formula's box, so it shows only together
  // with a formula.
  const { title, penaltyMs, revoked, revokeNote, algorithm, ruleText, actualText, formula, rationale } = item
  return (
    <View style={[styles.card, revoked && styles.revoked]}>
      <View style={styles.head}>
        <Text style={[styles.title, revoked && styles.soft]}>{title}</Text>
        <View>
          <Text style={[styles.amount, revoked && styles.struck]}>{formatPenalty(penaltyMs)}</Text>
          {revoked ? <Text style={styles.nothing}>计入 0</Text> : null}
        </View>
      </View>
      {revoked ? <Text style={styles.revokeNote}>{`已被裁定撤销 · ${revokeNote ?? '裁判裁定撤销'}`}</Text> : null}
      {algorithm ? <Text style={styles.muted}>{algorithm}</Text> : null}
      {ruleText ? <Fact label="规定" value={ruleText} /> : null}
      {actualText ? <Fact label="实际" value={actualText} /> : null}
      {formula ? (
        <View style={styles.formulaBox}>
          <Text style={styles.formula}>{formula}</Text>
          {rationale ? <Text style={styles.muted}>{rationale}</Text> : null}
        </View>
      ) : null}
      {item.occurredAt ? <Text style={styles.muted}>{`发生于 ${formatDateTimeMs(item.occurredAt)}`}</Text> : null}
    </View>
  )
}

/**
 * The sign of `deltaMs` decides the look: 30000 keeps the warning colour, -30000 takes the success
 * colour as time given back, and 0 shows no amount, leaving just the label and the reason.
 */
const AdjustmentCard = ({ item: { label, deltaMs, reason } }: { item: AdjustmentItem }) => (
  <View style={styles.card}>
    <View style={styles.head}>
      <Text style={styles.title}>{`人工裁定 · ${label}`}</Text>
      {deltaMs !== 0 ? (
        <Text style={[styles.amount, deltaMs < 0 && styles.credited]}>{formatPenalty(deltaMs)}</Text>
      ) : null}
    </View>
    {reason ? <Text style={styles.muted}>{reason}</Text> : null}
  </View>
)

/**
 * A contact with a phone number is a button that opens the dialler, and one without is a plain
 * row. A failed `openLink` is swallowed, as the number stays readable in the row. With no contacts
 * the sentence ends in a full stop instead of a colon.
 */
const Contacts = ({ contacts }: { contacts: ResultContact[] }) => (
  <View style={styles.contacts}>
    <Text style={styles.muted}>{`对判罚有疑问，请联系活动负责人${contacts.length > 0 ? '：' : '。'}`}</Text>
    {contacts.map(({ name, phone }) =>
      phone ? (
        <Tappable
          key={`${name} ${phone}`}
          aria-label={`打电话给${name}，${phone}`}
          onPress={() => openLink(`tel:${phone}`).catch(() => {})}
          style={styles.contact}
        >
          <Text style={styles.contactName}>{name}</Text>
          <Text style={styles.phone}>{phone}</Text>
          <Glyph name="call-outline" size={15} color={palette.accentText} />
        </Tappable>
      ) : (
        <View key={name} style={styles.contact}>
          <Text style={styles.contactName}>{name}</Text>
        </View>
      ),
    )}
  </View>
)

/**
 * Order counts here: `formulaBox` spreads `CARD` last, so `CARD` wins for any key that both set.
 * In the cards, `credited` and `struck` come after `amount` in the style arrays to replace its
 * colour.
 */
const styles = StyleSheet.create({
  muted: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
  card: {
    gap: 6,
    padding: 12,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  revoked: { opacity: 0.72 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
  title: { flex: 1, fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.text },
  soft: { color: palette.textSoft },
  amount: {
    ...MONO,
    textAlign: 'right',
    fontSize: 14,
    lineHeight: 20,
    fontWeight: '700',
    color: palette.warningText,
  },
  credited: { color: palette.successText },
  struck: { color: palette.textMuted, textDecorationLine: 'line-through' },
  nothing: { textAlign: 'right', fontSize: 11, lineHeight: 16, color: palette.textMuted },
  revokeNote: { fontSize: 12, lineHeight: 18, fontWeight: '600', color: PUBLISH_BLUE },
  formulaBox: { gap: 3, paddingHorizontal: 10, paddingVertical: 8, borderRadius: 10, ...CARD },
  formula: { ...MONO, fontSize: 13, lineHeight: 19, fontWeight: '600', color: palette.text },
  contacts: { gap: 2, paddingTop: 4 },
  contact: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8 },
  contactName: { flex: 1, fontSize: 14, lineHeight: 20, color: palette.text },
  phone: { ...MONO, fontSize: 14, lineHeight: 20, fontWeight: '600', color: palette.accentText },
})
