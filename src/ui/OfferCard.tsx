/*
 * Shows an offer as a card with two separate buttons side by side: the wide part takes the offer
 * up, the cross turns it down. The card keeps no state and doesn't hide itself, so the caller must
 * stop rendering it after either press.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from './Glyph'
import { Tappable } from './Tappable'
import { palette } from './theme'

interface OfferCardProps {
  icon: GlyphName
  title: string
  /**
   * Left out altogether when missing or empty, so that no blank line remains.
   */
  text?: string
  onPress: () => void
  /**
   * The cross is a sibling of the wide button, not its child; a press on it therefore doesn't set
   * off `onPress` too.
   */
  onDismiss: () => void
  /** What the cross is called. */
  dismissLabel: string
}

/** Something that the user may like to do just now, or never wants to hear of again. */
export const OfferCard = ({ icon, title, text, onPress, onDismiss, dismissLabel }: OfferCardProps) => (
  <View style={styles.card}>
    <Tappable onPress={onPress} style={styles.main}>
      <View style={styles.tile}>
        <Glyph name={icon} size={20} color={palette.accentText} />
      </View>
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.title}>
          {title}
        </Text>
        {text ? (
          <Text numberOfLines={2} style={styles.text}>
            {text}
          </Text>
        ) : null}
      </View>
      <Glyph name="chevron-forward" size={18} color={palette.accentText} />
    </Tappable>
    <Pressable role="button" aria-label={dismissLabel} onPress={onDismiss} style={styles.close}>
      <Glyph name="close" size={18} color={palette.textMuted} />
    </Pressable>
  </View>
)

/**
 * `main` takes the width that the cross, fixed at 44, leaves over; long texts are cut after two
 * lines.
 */
const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: 18,
    borderWidth: 1,
    borderColor: palette.accent,
    backgroundColor: palette.accentSoft,
  },
  main: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 12, paddingLeft: 12 },
  tile: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    backgroundColor: palette.surface,
  },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: palette.text },
  text: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
  close: { width: 44, minHeight: 48, alignItems: 'center', justifyContent: 'center' },
})
