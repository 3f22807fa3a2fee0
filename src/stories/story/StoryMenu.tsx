/*
 * Draws a sheet of actions, one pressable row for each entry the caller passes in. It keeps no
 * state: whether it is shown is up to the caller, who hears through onClose that a row was
 * pressed.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { CARD, palette } from '@/ui/theme'

export interface MenuRow {
  icon: GlyphName
  /**
   * Also the React key of the row, so two rows of one menu must not share a label.
   */
  label: string
  danger?: boolean
  onPress: () => void
}

/** What can be done with a story beside reading it. */
export const StoryMenu = ({ rows, onClose }: { rows: MenuRow[]; onClose: () => void }) => (
  <View role="menu" style={styles.sheet}>
    {rows.map(({ icon, label, danger, onPress }) => (
      <Pressable
        key={label}
        role="menuitem"
        onPress={() => {
          // Closing comes first, so anything onPress then shows or sets is not undone by the
          // close.
          onClose()
          onPress()
        }}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      >
        <Glyph name={icon} size={19} color={danger ? palette.dangerText : palette.textSoft} />
        <Text style={[styles.label, danger && styles.danger]}>{label}</Text>
      </Pressable>
    ))}
  </View>
)

const styles = StyleSheet.create({
  sheet: { paddingVertical: 6, borderRadius: 16, ...CARD },
  row: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 16 },
  pressed: { backgroundColor: palette.surfaceRaised },
  label: { flexShrink: 1, fontSize: 15, lineHeight: 21, color: palette.text },
  danger: { color: palette.dangerText },
})
