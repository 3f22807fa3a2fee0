/*
 * Opens a menu just below the button that was pressed, in line with its right edge, and splits the
 * items into ordinary ones and those with a tone of their own. The anchor rectangle both opens and
 * places the menu, so the host closes it by setting the anchor to null in onClose. Tapping the
 * mask, going back or choosing an item all lead there.
 */
import { type LayoutRectangle, Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { FullModal } from '@/ui/sheets/FullModal'

/** Full-screen runs are drawn in light colours, whatever the app's are. */
const TONES = { default: '#111820', success: '#0E7C3A', danger: '#C2410C' }

const GAP = 6
/**
 * The least distance kept from the right and bottom edges of the window.
 */
const EDGE = 8

export interface MoreMenuItem {
  /**
   * Has to be unique within the menu; the first item's key also identifies its group.
   */
  key: string
  label: string
  icon: GlyphName
  /**
   * Sets the colour and also the place: anything but default moves to the second group.
   */
  tone?: keyof typeof TONES
  onPress: () => void
}

interface MoreMenuProps {
  /** The button that opened it; null while it is closed. */
  anchor: LayoutRectangle | null
  items: MoreMenuItem[]
  onClose: () => void
}

/** A menu of what a full-screen run has no button for. Whatever ends something stands apart at the end. */
export function MoreMenu({ anchor, items, onClose }: MoreMenuProps) {
  const { width, height } = useWindowDimensions()
  const isPlain = ({ tone = 'default' }: MoreMenuItem) => tone === 'default'
  // Filtering keeps the given order within each group. Empty groups are dropped, so a menu with
  // only toned items gets no dividing line above them.
  const groups = [items.filter(isPlain), items.filter((item) => !isPlain(item))].filter((group) => group.length > 0)
  // An anchor at y 40 with height 48 gives 40 + 48 + 6 = 94. The same value limits the card: in a
  // window 800 high it may take 800 - 94 - 8 = 698.
  const top = anchor ? anchor.y + anchor.height + GAP : 0
  // Measured from the right side of the window. At width 400, an anchor at x 340 and 48 wide gives
  // 12; at x 360 the result would be -8, so EDGE holds it at 8.
  const right = anchor ? Math.max(EDGE, width - anchor.x - anchor.width) : EDGE

  return (
    <FullModal name="更多" visible={anchor !== null} onBack={onClose}>
      <Pressable style={styles.mask} accessibilityRole="button" accessibilityLabel="收起菜单" onPress={onClose} />
      <View role="menu" style={[styles.card, { top, right, maxHeight: height - top - EDGE }]}>
        {groups.map((group, index) => (
          <View key={group[0]?.key} style={index > 0 && styles.divided}>
            {group.map(({ key, label, icon, tone = 'default', onPress }) => (
              <Pressable
                key={key}
                role="menuitem"
                style={({ pressed }) => [styles.item, pressed && styles.pressed]}
                onPress={() => {
                  // The menu is told to close before the action runs, so whatever the action opens
                  // is requested after the closing.
                  onClose()
                  onPress()
                }}
              >
                <Glyph name={icon} size={20} color={TONES[tone]} />
                <Text style={[styles.label, { color: TONES[tone] }]}>{label}</Text>
              </Pressable>
            ))}
          </View>
        ))}
      </View>
    </FullModal>
  )
}

const styles = StyleSheet.create({
  mask: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(17, 24, 32, 0.18)' },
  card: {
    position: 'absolute',
    minWidth: 220,
    paddingVertical: 6,
    borderRadius: 16,
    backgroundColor: '#FFFFFF',
    boxShadow: '0 8px 28px rgba(17, 24, 32, 0.24)',
    overflow: 'scroll',
  },
  divided: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: 'rgba(17, 24, 32, 0.18)' },
  item: { minHeight: 56, flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 18 },
  pressed: { backgroundColor: 'rgba(17, 24, 32, 0.06)' },
  label: { fontSize: 16, fontWeight: '600' },
})
