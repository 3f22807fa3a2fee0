/*
 * Two stateless building blocks for a page of facts. Section sets its children in a Panel under a
 * titled head, and Fact puts a label beside a value, with an optional note below the value.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Panel, palette } from '@/ui/screenKit'
import { MONO } from '../resultsKit'

interface SectionProps {
  title: string
  /** At the right of the title. */
  count?: string
  children?: ReactNode
}

/**
 * An empty count is dropped like a missing one, and the ternary yields null, so no bare string
 * ends up in the View outside a Text.
 */
export const Section = ({ title, count, children }: SectionProps) => (
  <Panel>
    <View style={styles.head}>
      <View style={styles.bar} />
      <Text role="heading" aria-level={2} style={styles.title}>
        {title}
      </Text>
      {count ? <Text style={styles.count}>{count}</Text> : null}
    </View>
    {children}
  </Panel>
)

interface FactProps {
  label: string
  value: string
  note?: string | null
  mono?: boolean
}

export const Fact = ({ label, value, note, mono }: FactProps) => (
  <View style={styles.fact}>
    <Text style={styles.label}>{label}</Text>
    <View style={styles.texts}>
      <Text style={[styles.value, mono && MONO]}>{value}</Text>
      {note ? <Text style={styles.note}>{note}</Text> : null}
    </View>
  </View>
)

/**
 * A label takes from 64 up to 40% of the row, and texts fills what is left, so short labels still
 * give values a common left edge.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  bar: { width: 3, height: 15, borderRadius: 2, backgroundColor: palette.accent },
  title: { flex: 1, fontSize: 16, lineHeight: 22, fontWeight: '700', color: palette.text },
  count: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  fact: { flexDirection: 'row', gap: 12 },
  label: { minWidth: 64, maxWidth: '40%', fontSize: 13, lineHeight: 20, color: palette.textMuted },
  texts: { flex: 1, minWidth: 0, gap: 1 },
  value: { fontSize: 14, lineHeight: 20, fontWeight: '600', color: palette.text },
  note: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
})
