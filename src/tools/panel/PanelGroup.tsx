/*
 * Lays out the titled groups of the tools panel, their entries and the dot for news. A group puts
 * its children in one row, and each entry takes a quarter of the width, so the caller has to hand
 * in at most four. Lock and dot are only drawn here; what a press does is left to the caller.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { FittedText } from '@/ui/FittedText'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { CARD, palette } from '@/ui/theme'

/** Entries of the tools panel that belong together, four in a row. */
export const PanelGroup = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={styles.group}>
    <Text style={styles.groupTitle}>{title}</Text>
    <View style={styles.entries}>{children}</View>
  </View>
)

interface PanelEntryProps {
  label: string
  icon: GlyphName
  /** What the entry leads to wants a signed-in user. */
  isLocked?: boolean
  /** Something new waits behind it. */
  hasNews?: boolean
  /**
   * Runs for a locked entry too, so whoever passes it has to check for a signed-in user.
   */
  onPress: () => void
}

/**
 * The lock sits at the bottom right of the tile and the dot at the top right, so that both can
 * show at once.
 */
export const PanelEntry = ({ label, icon, isLocked, hasNews, onPress }: PanelEntryProps) => (
  <Tappable onPress={onPress} style={styles.entry} dim={0.6}>
    <View style={styles.tile}>
      <Glyph name={icon} size={26} color={palette.text} />
      {isLocked ? (
        <View style={styles.lock}>
          <Glyph name="lock-closed" size={12} color={palette.textMuted} />
        </View>
      ) : null}
      {hasNews ? <NewsDot /> : null}
    </View>
    <FittedText style={styles.label}>{label}</FittedText>
  </Tappable>
)

/** A dot in the corner of what has something new behind it. */
export const NewsDot = () => <View style={styles.news} />

/**
 * The row doesn't wrap, so a fifth entry of 25% would not begin a new line. The dot is placed
 * against the view that holds it, which lets it serve other holders than the tile.
 */
const styles = StyleSheet.create({
  group: { gap: 8 },
  groupTitle: { fontSize: 13.5, lineHeight: 19, fontWeight: '700', color: palette.textMuted },
  entries: { flexDirection: 'row' },
  entry: { width: '25%', alignItems: 'center', gap: 6, paddingVertical: 4 },
  tile: { width: 58, height: 58, alignItems: 'center', justifyContent: 'center', borderRadius: 18, ...CARD },
  lock: { position: 'absolute', right: 5, bottom: 5 },
  news: {
    position: 'absolute',
    top: 7,
    right: 7,
    width: 9,
    height: 9,
    borderRadius: 5,
    backgroundColor: palette.accent,
  },
  label: { paddingHorizontal: 3, fontSize: 14, lineHeight: 20, textAlign: 'center', color: palette.text },
})
