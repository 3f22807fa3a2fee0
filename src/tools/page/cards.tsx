/*
 * The surfaces on which tools show their figures and messages: a bordered panel, a tile with one
 * labelled value, a row for tiles and a coloured banner. They keep no state; a tile leaves the
 * fitting of its value to `ToolFigure`, and a banner takes its colours from the tone's entry in
 * `TONES`.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { ToolFigure } from './ToolFigure'
import { TONES, type ToolTone, tp } from './toolPalette'

/**
 * `accent` widens the border from 1 to 2 and recolours it; `style` is applied last and wins over
 * both.
 */
interface PanelProps {
  children: ReactNode
  accent?: boolean
  style?: StyleProp<ViewStyle>
}

/** The tools' own, on their own colours; the rest of the app has `Panel` and `Banner` in `ui/`. */
export const Panel = ({ children, accent, style }: PanelProps) => (
  <View style={[styles.panel, accent && styles.accent, style]}>{children}</View>
)

/**
 * `small` makes the value smaller, while the prop of the same name on `ToolFigure` takes the text
 * behind the number, here the unit.
 */
interface TileProps {
  label: string
  value: string
  unit?: string
  sub?: string
  small?: boolean
  valueColor?: string
}

/**
 * 20 and 28 are sizes for a phone: a large screen scales them up, and a long value shrinks to the
 * tile's width. The space before the unit is part of the text, so it is counted in that fit.
 */
export const Tile = ({ label, value, unit, sub, small, valueColor = tp.ink }: TileProps) => (
  <View style={[styles.panel, styles.tile]}>
    <Text style={styles.label}>{label}</Text>
    <ToolFigure
      size={small ? 20 : 28}
      small={unit && ` ${unit}`}
      smallStyle={styles.unit}
      style={{ color: valueColor }}
    >
      {value}
    </ToolFigure>
    {sub ? (
      <Text numberOfLines={2} style={styles.sub}>
        {sub}
      </Text>
    ) : null}
  </View>
)

/**
 * Tiles have `flex: 1`, so those in a row share its width equally, whatever their values.
 */
export const TileRow = ({ children }: { children: ReactNode }) => <View style={styles.row}>{children}</View>

/**
 * The status role lets a screen reader announce the text without moving the focus. The dot has the
 * text's colour, the stronger one beside the soft background.
 */
export const Banner = ({ tone, text }: { tone: ToolTone; text: string }) => (
  <View role="status" style={[styles.banner, { backgroundColor: TONES[tone].soft, borderColor: TONES[tone].line }]}>
    <View style={[styles.dot, { backgroundColor: TONES[tone].text }]} />
    <Text style={[styles.bannerText, { color: TONES[tone].text }]}>{text}</Text>
  </View>
)

const styles = StyleSheet.create({
  panel: { padding: 14, borderRadius: 18, borderWidth: 1, borderColor: tp.border, backgroundColor: tp.gauge },
  accent: { borderWidth: 2, borderColor: tp.accent },
  row: { flexDirection: 'row', gap: 8 },
  tile: { flex: 1, gap: 2, padding: 12 },
  label: { fontSize: 14, lineHeight: 20, color: tp.textMuted },
  unit: { fontWeight: '400', color: tp.textMuted },
  sub: { fontSize: 13, lineHeight: 18, color: tp.textMuted },
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 12,
    paddingVertical: 9,
    borderRadius: 12,
    borderWidth: 1,
  },
  dot: { width: 9, height: 9, borderRadius: 5 },
  bannerText: { flex: 1, fontSize: 14.5, lineHeight: 21, fontWeight: '700' },
})
