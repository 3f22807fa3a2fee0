/*
 * Draws small read-only pieces: tags, figures, rows of a name with its value, and headings. None
 * of them keeps state. The tags look up their colours by tone in two tables, and the second table
 * takes its tinted backgrounds from the first, so a change to one of those shows in both kinds of
 * tag.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { FittedText } from '../FittedText'
import { Glyph, type GlyphName } from '../Glyph'
import { palette } from '../theme'

// The small pieces that state one thing each.

const TAG_BACKGROUNDS = {
  success: 'rgba(63, 191, 127, 0.18)',
  warning: 'rgba(242, 181, 68, 0.18)',
  danger: 'rgba(230, 83, 75, 0.18)',
  muted: palette.surfaceRaised,
  accent: palette.accentSoft,
}

/**
 * Derived from the table, so a tone added there is accepted by `StatusTag` at once. `SmallTag` has
 * a table of its own and needs its own entry.
 */
type TagTone = keyof typeof TAG_BACKGROUNDS

interface StatusTagProps {
  label: string
  icon?: GlyphName
  tone?: TagTone
  /** For a tag that lies over a picture. */
  onImage?: boolean
}

export function StatusTag({ label, icon, tone = 'accent', onImage = false }: StatusTagProps) {
  // Over a picture the tone has no effect: white on a dark, translucent ground stays readable
  // whatever the picture's colours are.
  const color = onImage ? '#FFFFFF' : palette.text
  // The types rule out an unknown tone, but a value that was cast can still bring one at run time;
  // it then gets the accent background instead of none.
  const backgroundColor = onImage ? 'rgba(11, 11, 11, 0.62)' : (TAG_BACKGROUNDS[tone] ?? TAG_BACKGROUNDS.accent)
  return (
    <View style={[styles.tag, { backgroundColor }]}>
      {icon ? <Glyph name={icon} size={12} color={color} /> : null}
      <Text style={[styles.tagLabel, { color }]}>{label}</Text>
    </View>
  )
}

/**
 * Unlike `StatusTag`, which writes in the same text colour for all tones, each tone here has a
 * text colour to go with its background. `filled` exists only in this table.
 */
const SMALL_TONES = {
  success: { color: palette.successText, backgroundColor: TAG_BACKGROUNDS.success },
  warning: { color: palette.warningText, backgroundColor: TAG_BACKGROUNDS.warning },
  danger: { color: palette.dangerText, backgroundColor: TAG_BACKGROUNDS.danger },
  muted: { color: palette.textSoft, backgroundColor: TAG_BACKGROUNDS.muted },
  accent: { color: palette.accentText, backgroundColor: TAG_BACKGROUNDS.accent },
  /** For what must not be overlooked. */
  filled: { color: palette.onAccent, backgroundColor: palette.accent },
}

interface SmallTagProps {
  label: string
  icon?: GlyphName
  tone?: keyof typeof SMALL_TONES
  /** In place of a tone, for what has colours of its own. */
  colors?: { color: string; backgroundColor: string }
  /** On a line of its own, where it would be as wide as the line. */
  isAlone?: boolean
}

/** A word or two beside a name, or below it. */
export function SmallTag({ label, icon, tone = 'muted', colors = SMALL_TONES[tone], isAlone = false }: SmallTagProps) {
  // Default values are worked out from left to right, so `tone` has to stand before `colors` in
  // the parameters. With neither given the tag is muted; with `colors` given the tone isn't used.
  const { color, backgroundColor } = colors
  // The tag doesn't shrink, so in a row a long name beside it has to give way. In a column it
  // would be stretched to the full width, which `alone` prevents.
  return (
    <View style={[styles.smallTag, { backgroundColor }, isAlone && styles.alone]}>
      {icon ? <Glyph name={icon} size={12} color={color} /> : null}
      <Text numberOfLines={1} style={[styles.smallLabel, { color }]}>
        {label}
      </Text>
    </View>
  )
}

interface StatTileProps {
  label: string
  value: string | number
  /**
   * Without a tone the tile keeps the neutral border and background.
   */
  tone?: 'accent' | 'success'
  /** The value shrinks rather than breaks. */
  isOneLine?: boolean
}

/** A figure with its name; a wrapping row holds two on each line. */
export function StatTile({ label, value, tone, isOneLine = false }: StatTileProps) {
  // The name needs its capital letter: JSX takes a lower-case tag for a built-in element, not for
  // a variable that holds a component.
  const Value = isOneLine ? FittedText : Text
  return (
    <View style={[styles.tile, tone === 'accent' && styles.accentTile, tone === 'success' && styles.successTile]}>
      <Text style={styles.tileLabel}>{label}</Text>
      <Value style={styles.tileValue}>{value}</Value>
    </View>
  )
}

export function InfoRow({ label, value }: { label: string; value: string }) {
  // The value takes the width that the label leaves and breaks into lines aligned to the right,
  // while the label stays level with the first of them.
  return (
    <View style={styles.infoRow}>
      <Text style={styles.infoLabel}>{label}</Text>
      <Text style={styles.infoValue}>{value}</Text>
    </View>
  )
}

export function SectionLabel({ children }: { children: ReactNode }) {
  // Has no heading role, unlike `SectionTitle`, so a screen reader doesn't offer it as a place to
  // jump to.
  return <Text style={styles.sectionLabel}>{children}</Text>
}

/** Above a part of a page that isn't one card. */
export const SectionTitle = ({ title, note }: { title: string; note?: string }) => (
  <View style={styles.section}>
    <Text role="heading" aria-level={2} style={styles.sectionTitle}>
      {title}
    </Text>
    {note ? <Text style={styles.sectionNote}>{note}</Text> : null}
  </View>
)

/**
 * An example for `tile`: in a row 320 wide two tiles start at 150.4 each, which leaves 19.2 for
 * the gap between them, and a third has to wrap. As tiles grow, a single one on the last line
 * fills it. A gap wider than the 6% left over would put each tile on its own line.
 */
const styles = StyleSheet.create({
  section: { flexDirection: 'row', alignItems: 'baseline', gap: 8 },
  sectionTitle: { flexShrink: 1, fontSize: 17, lineHeight: 24, fontWeight: '800', color: palette.text },
  sectionNote: { flexShrink: 0, fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  tag: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 10,
    paddingVertical: 5,
    borderRadius: 999,
  },
  tagLabel: { flexShrink: 1, fontSize: 12, fontWeight: '700' },
  smallTag: {
    flexShrink: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 7,
    paddingVertical: 1,
    borderRadius: 6,
  },
  smallLabel: { flexShrink: 1, fontSize: 11, lineHeight: 16, fontWeight: '700' },
  alone: { alignSelf: 'flex-start' },
  tile: {
    flexGrow: 1,
    flexBasis: '47%',
    gap: 6,
    padding: 14,
    borderRadius: 18,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceRaised,
  },
  accentTile: { borderColor: 'rgba(255, 90, 31, 0.42)', backgroundColor: 'rgba(255, 90, 31, 0.1)' },
  successTile: { borderColor: 'rgba(63, 191, 127, 0.35)', backgroundColor: 'rgba(63, 191, 127, 0.1)' },
  tileLabel: { fontSize: 12, lineHeight: 17, fontWeight: '600', color: palette.textMuted },
  tileValue: { fontSize: 22, lineHeight: 29, fontWeight: '700', color: palette.text },
  infoRow: { flexDirection: 'row', alignItems: 'flex-start', gap: 16 },
  infoLabel: { fontSize: 13, lineHeight: 20, color: palette.textMuted },
  infoValue: { flex: 1, textAlign: 'right', fontSize: 13, lineHeight: 20, color: palette.textSoft },
  sectionLabel: {
    fontSize: 12,
    fontWeight: '700',
    letterSpacing: 0.8,
    textTransform: 'uppercase',
    color: palette.textMuted,
  },
})
