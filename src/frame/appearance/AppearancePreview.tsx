/*
 * Draws a tiny mock page for an appearance setting, in the colours of the palettes that setting
 * can lead to. The preference picks one or two palettes, and each becomes a MiniaturePage side by
 * side in one frame.
 */
import { StyleSheet, View } from 'react-native'
import { type AppearancePreference, darkPalette, lightPalette, type Palette } from '@/ui/palettes'
import { palette } from '@/ui/theme'

/**
 * Typed as a full Record, so a new preference doesn't compile until it has an entry. The palettes
 * within one entry need different bg values, because bg serves as the React key.
 */
const PAGES: Record<AppearancePreference, Palette[]> = {
  light: [lightPalette],
  dark: [darkPalette],
  system: [lightPalette, darkPalette],
}

/** What an appearance looks like: one small page, or two halves where the phone decides. */
export function AppearancePreview({ preference }: { preference: AppearancePreference }) {
  // Hidden from screen readers, as the shapes carry no text.
  return (
    <View aria-hidden style={styles.preview}>
      {PAGES[preference].map((colors) => (
        <MiniaturePage key={colors.bg} colors={colors} />
      ))}
    </View>
  )
}

/**
 * Takes its colours from the prop and not from the current theme, so a dark page can be drawn
 * while the app is light.
 */
function MiniaturePage({ colors }: { colors: Palette }) {
  return (
    <View style={[styles.page, { backgroundColor: colors.bg }]}>
      <View style={[styles.titleBar, { backgroundColor: colors.text }]} />
      <View style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.border }]}>
        <View style={[styles.accentBlock, { backgroundColor: colors.accent }]} />
        <View style={[styles.line, { backgroundColor: colors.borderStrong }]} />
      </View>
      <View style={[styles.button, { backgroundColor: colors.accent }]} />
    </View>
  )
}

/**
 * Pages share the width equally through flex. Of the height of 132, borders leave 130 and page
 * padding 114; the bar (8), the button (16) and two gaps (14) leave 76 for the card.
 */
const styles = StyleSheet.create({
  preview: {
    height: 132,
    alignSelf: 'stretch',
    flexDirection: 'row',
    overflow: 'hidden',
    borderRadius: 12,
    borderWidth: 1,
    borderColor: palette.border,
  },
  page: { flex: 1, gap: 7, padding: 8 },
  titleBar: { width: '46%', height: 8, borderRadius: 4 },
  card: { flex: 1, justifyContent: 'flex-end', gap: 5, padding: 6, borderRadius: 7, borderWidth: 1 },
  accentBlock: { width: '40%', height: 12, borderRadius: 4 },
  line: { width: '70%', height: 6, borderRadius: 3 },
  button: { height: 16, borderRadius: 6 },
})
