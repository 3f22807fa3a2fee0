/*
 * Draws the blocks that make up the text part of a detail page: a card of facts, a titled section,
 * a row of tags and a card of label and value rows. Both cards pass their items through the same
 * filter first, and the cards and the tag row draw nothing when no item remains. The section is a
 * plain frame that shows its heading whatever its children are.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { FittedText } from '../FittedText'
import { CARD, palette } from '../theme'

/**
 * The label also serves as the React key in both cards, so it has to be unique within one list.
 */
interface LabelledValue {
  label: string
  value: string
}

/**
 * Tests the string itself: '' is dropped, while '0' is a filled string and stays.
 */
const filled = (items: readonly LabelledValue[]) => items.filter((item) => item.value)

/** The key facts of a page, side by side. Those without a value are left out. */
export function FactGrid({ items }: { items: readonly LabelledValue[] }) {
  const facts = filled(items)
  // An empty card would still show up through its margin and padding.
  if (facts.length === 0) return null
  return (
    <View style={[styles.card, styles.factCard]}>
      {facts.map(({ label, value }) => (
        <View key={label} style={styles.fact}>
          <FittedText style={styles.factValue}>{value}</FittedText>
          <Text style={styles.factLabel}>{label}</Text>
        </View>
      ))}
    </View>
  )
}

interface DetailSectionProps {
  title: string
  trailing?: string
  children?: ReactNode
}

/**
 * The heading has level 2, below the title of the page.
 */
export function DetailSection({ title, trailing, children }: DetailSectionProps) {
  return (
    <View style={styles.section}>
      <View style={styles.sectionHead}>
        <Text role="heading" aria-level={2} style={styles.sectionTitle}>
          {title}
        </Text>
        {trailing ? <Text style={styles.trailing}>{trailing}</Text> : null}
      </View>
      {children}
    </View>
  )
}

/**
 * Each tag is its own React key, so a list should not hold the same tag twice.
 */
export function TagRow({ tags }: { tags: readonly string[] }) {
  if (tags.length === 0) return null
  return (
    <View style={styles.tags}>
      {tags.map((tag) => (
        <Text key={tag} style={styles.tag}>
          {tag}
        </Text>
      ))}
    </View>
  )
}

/** Rows without a value are left out. */
export function InfoRows({ rows }: { rows: readonly LabelledValue[] }) {
  // Filtering comes before the drawing because the separator depends on the position among the
  // visible rows. With one filled row followed by an empty one, the length is 1 and index 0 is
  // already the last, so no line is drawn under it.
  const shown = filled(rows)
  if (shown.length === 0) return null
  return (
    <View style={styles.card}>
      {shown.map(({ label, value }, index) => (
        <View key={label} style={[styles.infoRow, index < shown.length - 1 && styles.separated]}>
          <Text style={styles.infoLabel}>{label}</Text>
          <Text style={styles.infoValue}>{value}</Text>
        </View>
      ))}
    </View>
  )
}

/**
 * Facts share the width equally through `flex: 1`, a third each when there are three.
 */
const styles = StyleSheet.create({
  card: { borderRadius: 16, ...CARD },
  factCard: { marginTop: 14, flexDirection: 'row', paddingVertical: 14, paddingHorizontal: 6 },
  fact: { flex: 1, gap: 3, paddingHorizontal: 4 },
  factValue: { textAlign: 'center', fontSize: 15.5, lineHeight: 22, fontWeight: '800', color: palette.text },
  factLabel: { textAlign: 'center', fontSize: 11, color: palette.textMuted },
  section: { marginTop: 18, gap: 8 },
  sectionHead: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: 12 },
  sectionTitle: { flexShrink: 1, fontSize: 16, lineHeight: 23, fontWeight: '800', color: palette.text },
  trailing: { fontSize: 13, color: palette.accentText },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  tag: {
    paddingHorizontal: 8,
    paddingVertical: 4,
    borderRadius: 7,
    backgroundColor: palette.surfaceRaised,
    fontSize: 12,
    color: palette.textSoft,
  },
  infoRow: { flexDirection: 'row', gap: 16, paddingHorizontal: 14, paddingVertical: 12 },
  separated: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: palette.border },
  infoLabel: { fontSize: 13.5, lineHeight: 20, color: palette.textMuted },
  infoValue: { flex: 1, textAlign: 'right', fontSize: 13.5, lineHeight: 20, color: palette.text },
})
