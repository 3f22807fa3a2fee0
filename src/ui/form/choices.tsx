/*
 * Two controls for choosing: a checkbox with its label, and a card that acts as a radio button
 * with a title and an explanation. Both are drawn purely from `checked` or `selected` and report a
 * press to the caller, so nothing changes on screen until the caller passes the new value. The
 * checkbox takes one of two layouts, depending on whether its label is a plain string.
 */
import type { ReactNode } from 'react'
import { Pressable, type PressableProps, StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '../Glyph'
import { Tappable } from '../Tappable'
import { CARD, palette } from '../theme'
import { formStyles } from './formStyles'
import { TickRow } from './TickRow'

interface CheckboxProps {
  /** A text, in which words may stand out or be pressed for themselves. */
  label: ReactNode
  checked: boolean
  onToggle: () => void
}

export function Checkbox({ label, checked, onToggle }: CheckboxProps) {
  // Made once for both layouts below, so that the box looks the same in either.
  const box = (
    <Glyph
      name={checked ? 'checkbox' : 'square-outline'}
      size={22}
      color={checked ? palette.accent : palette.textMuted}
    />
  )
  // A string can sit inside the checkbox and be pressed with it. Another kind of node goes through
  // TickRow, even when it holds nothing to press, because it can't be told from here what is in
  // it.
  if (typeof label !== 'string') {
    const textStyle = [formStyles.label, styles.checkboxLabel]
    return (
      <TickRow checked={checked} onToggle={onToggle} box={box} style={styles.checkbox} textStyle={textStyle}>
        {label}
      </TickRow>
    )
  }
  // The arrow function keeps the press event from reaching `onToggle`, which takes no arguments.
  return (
    <Pressable role="checkbox" aria-checked={checked} hitSlop={6} onPress={() => onToggle()} style={styles.checkbox}>
      {box}
      <Text style={[formStyles.label, styles.checkboxLabel]}>{label}</Text>
    </Pressable>
  )
}

/**
 * The three picked props go on to Tappable as they are. A card doesn't know its neighbours: that
 * one choice rules out another is up to whoever sets `selected`.
 */
interface ChoiceCardProps extends Pick<PressableProps, 'aria-label' | 'disabled' | 'onPress'> {
  icon?: GlyphName
  title: string
  badge?: string
  body: string
  selected: boolean
}

/** A choice that needs a word of explanation. */
export function ChoiceCard({ icon, title, badge, body, selected, ...pressable }: ChoiceCardProps) {
  // `disabled` stays inside `pressable`, so that it reaches Tappable, and is read from there once
  // more for the fading.
  return (
    <Tappable
      role="radio"
      aria-checked={selected}
      {...pressable}
      style={[styles.card, selected && styles.selected, pressable.disabled && styles.disabled]}
    >
      {icon ? (
        <View style={[styles.iconTile, selected && styles.selectedIconTile]}>
          <Glyph name={icon} size={20} color={selected ? palette.onAccent : palette.accentText} />
        </View>
      ) : null}
      <View style={styles.cardTexts}>
        <View style={styles.titleRow}>
          <Text style={styles.title}>{title}</Text>
          {badge ? <Text style={styles.badge}>{badge}</Text> : null}
        </View>
        <Text style={styles.body}>{body}</Text>
      </View>
      <Glyph
        name={selected ? 'radio-button-on' : 'radio-button-off'}
        size={20}
        color={selected ? palette.accent : palette.textMuted}
      />
    </Tappable>
  )
}

/**
 * What wins is decided by the order in the `style` arrays, not by the order here: `selected` comes
 * after `card` there and so replaces its border colour and background. In `titleRow` the badge may
 * not shrink but the row may wrap, so beside a long title the badge moves to the next line whole.
 */
const styles = StyleSheet.create({
  selected: { borderColor: palette.accent, backgroundColor: palette.accentSoft },
  disabled: { opacity: 0.5 },
  checkbox: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 10 },
  checkboxLabel: { flex: 1, lineHeight: 20 },
  card: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 14, borderRadius: 14, ...CARD },
  iconTile: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    backgroundColor: palette.accentSoft,
  },
  selectedIconTile: { backgroundColor: palette.accent },
  cardTexts: { flex: 1, gap: 3 },
  titleRow: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8, rowGap: 2 },
  title: { flexShrink: 1, fontSize: 15, lineHeight: 21, fontWeight: '800', color: palette.text },
  badge: {
    flexShrink: 0,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: 999,
    borderWidth: 1,
    borderColor: palette.accent,
    fontSize: 10.5,
    fontWeight: '800',
    color: palette.accentText,
  },
  body: { fontSize: 12.5, lineHeight: 19, color: palette.textSoft },
})
