/*
 * Draws a card that stacks an optional heading and hint above its children, with the same gap
 * between them all. An empty title or hint renders nothing, so it leaves no gap behind.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { CARD, palette } from '../theme'
import { formStyles } from './formStyles'

interface FormCardProps {
  title?: string
  hint?: string
  children?: ReactNode
}

/** Fields that belong together. */
export function FormCard({ title, hint, children }: FormCardProps) {
  return (
    <View style={styles.card}>
      {title ? (
        <Text role="heading" aria-level={2} style={styles.title}>
          {title}
        </Text>
      ) : null}
      {hint ? <Text style={formStyles.muted}>{hint}</Text> : null}
      {children}
    </View>
  )
}

/**
 * `CARD` is spread last, so a key it shares with the values before it takes its value from there.
 */
const styles = StyleSheet.create({
  card: { gap: 12, padding: 14, borderRadius: 16, ...CARD },
  title: { fontSize: 16, lineHeight: 22, fontWeight: '800', color: palette.text },
})
