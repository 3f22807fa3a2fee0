/*
 * The building blocks of the sync screens: a card with a title and an optional time span, and the
 * lines inside it. A line's mark picks its icon, size and colours from one table, so the states
 * look alike wherever they are shown. Both components only draw what they are given and hold no
 * state.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { Panel, palette } from '@/ui/screenKit'

export type Mark = 'done' | 'pending' | 'running' | 'warning'

/**
 * The Record type demands an entry for each mark, so a new one can't be added without its look.
 * The filled dot is drawn at 9 to sit smaller than the outlined signs at 16.
 */
const MARKS: Record<Mark, { icon: GlyphName; size: number; color: string; wordColor: string }> = {
  done: { icon: 'checkmark', size: 16, color: palette.success, wordColor: palette.successText },
  pending: { icon: 'ellipse', size: 9, color: palette.warning, wordColor: palette.warningText },
  running: { icon: 'ellipsis-horizontal', size: 16, color: palette.textMuted, wordColor: palette.textMuted },
  warning: { icon: 'alert-circle-outline', size: 16, color: palette.warning, wordColor: palette.warningText },
}

/** What belongs to one journey. */
export function SyncCard({ title, span, children }: { title: string; span?: string | null; children: ReactNode }) {
  return (
    <Panel>
      <View style={styles.head}>
        <Text role="heading" aria-level={2} numberOfLines={2} style={styles.title}>
          {title}
        </Text>
        {span ? <Text style={styles.span}>{span}</Text> : null}
      </View>
      {children}
    </Panel>
  )
}

interface SyncItemProps {
  mark: Mark
  label: string
  note?: string | null
  /** What the user can do. */
  help?: string | null
  /** The state in a word, at the end of the line. */
  word?: string
}

/**
 * Note, help and word each take up no room when they are absent; the word wears the text colour of
 * the mark, not that of the icon.
 */
export function SyncItem({ mark, label, note, help, word }: SyncItemProps) {
  const { icon, size, color, wordColor } = MARKS[mark]
  return (
    <View style={styles.item}>
      <View style={styles.mark}>
        <Glyph name={icon} size={size} color={color} />
      </View>
      <View style={styles.texts}>
        <Text style={styles.label}>{label}</Text>
        {note ? <Text style={styles.note}>{note}</Text> : null}
        {help ? <Text style={styles.help}>{help}</Text> : null}
      </View>
      {word ? <Text style={[styles.word, { color: wordColor }]}>{word}</Text> : null}
    </View>
  )
}

/**
 * The mark's box is as high as a label line, 20, which keeps the icon level with the first line
 * when a label wraps. Its fixed width of 16 lines up the labels whatever the icon's size.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'baseline', gap: 10 },
  title: { flex: 1, fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  span: { fontSize: 12, color: palette.textMuted },
  item: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
  mark: { width: 16, height: 20, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, gap: 2 },
  label: { fontSize: 14, lineHeight: 20, color: palette.text },
  note: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  help: { fontSize: 12.5, lineHeight: 18, fontWeight: '600', color: palette.text },
  word: { fontSize: 12.5, lineHeight: 20, fontWeight: '600' },
})
