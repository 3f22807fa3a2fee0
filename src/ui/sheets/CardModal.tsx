import type { ReactNode } from 'react'
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native'
import { ActionRow } from '../screen/buttons'
import { useInsets } from '../screen/insets'
import { useIsLying } from '../screen/useIsLying'
import { palette } from '../theme'
import { FullModal, type FullModalProps } from './FullModal'

/** A card in the middle of the dimmed screen that wants to be answered; a press outside does nothing. */
export function CardModal({ children, ...modal }: FullModalProps) {
  const { top, bottom } = useInsets()
  return (
    <FullModal {...modal}>
      <View style={[styles.screen, { paddingTop: top, paddingBottom: bottom }]}>{children}</View>
    </FullModal>
  )
}

interface CardProps {
  title: string
  /** Scrolls when the screen is too small for it. */
  children: ReactNode
  buttons: ReactNode
}

export function Card({ title, children, buttons }: CardProps) {
  const isLying = useIsLying()
  return (
    <View style={[styles.card, isLying && styles.lying]} accessibilityViewIsModal>
      <Text style={[styles.title, isLying && styles.lyingTitle]} accessibilityRole="header">
        {title}
      </Text>
      <ScrollView style={styles.body} contentContainerStyle={styles.content} alwaysBounceVertical={false}>
        {children}
      </ScrollView>
      {buttons}
    </View>
  )
}

/** The foot of a card with buttons, the way out on the left. */
export const CardButtons = ({ children }: { children: ReactNode }) => (
  <View style={styles.buttons}>
    <ActionRow>{children}</ActionRow>
  </View>
)

interface Choice {
  label: string
  onPress: () => void
}

/** The foot of a card with two equal answers; the one the card hopes for stands on the right. */
export function CardChoice({ no, yes }: { no: Choice; yes: Choice }) {
  return (
    <View style={styles.choice}>
      {[no, yes].map(({ label, onPress }, i) => (
        <Pressable
          key={label}
          accessibilityRole="button"
          onPress={onPress}
          style={({ pressed }) => [styles.half, i === 1 && styles.secondHalf, pressed && styles.pressed]}
        >
          <Text style={[styles.halfLabel, i === 1 && styles.yesLabel]}>{label}</Text>
        </Pressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 24,
    backgroundColor: 'rgba(0, 0, 0, 0.6)',
  },
  card: {
    width: '100%',
    maxWidth: 400,
    maxHeight: '86%',
    borderRadius: 22,
    overflow: 'hidden',
    backgroundColor: palette.surface,
  },
  // All of the height there is, so that little has to scroll.
  lying: { maxHeight: '96%' },
  title: {
    paddingHorizontal: 24,
    paddingTop: 24,
    paddingBottom: 12,
    color: palette.text,
    fontSize: 18,
    lineHeight: 25,
    fontWeight: '800',
  },
  lyingTitle: { paddingTop: 14, paddingBottom: 6 },
  // The margin keeps a text that has to scroll off the buttons.
  body: { flexGrow: 0, flexShrink: 1, marginBottom: 12 },
  content: { gap: 10, paddingHorizontal: 24, paddingBottom: 8 },
  buttons: { paddingHorizontal: 20, paddingTop: 4, paddingBottom: 20 },
  choice: { flexDirection: 'row', borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: palette.borderStrong },
  half: { flex: 1, minHeight: 54, alignItems: 'center', justifyContent: 'center', padding: 12 },
  secondHalf: { borderLeftWidth: StyleSheet.hairlineWidth, borderLeftColor: palette.borderStrong },
  pressed: { backgroundColor: palette.hairlineSoft },
  halfLabel: { color: palette.textMuted, fontSize: 16, lineHeight: 22, textAlign: 'center' },
  yesLabel: { color: palette.accent, fontWeight: '800' },
})
