/*
 * Draws the folding panels of the journeys page, the small button in their headers and the rows of
 * the checks. A panel shows its summary all the time and calls `children` for its body only while
 * open. Its open state comes from the owner if `isOpen` is given and from the panel's own state
 * otherwise. `CheckRow` turns a check's status into a tag by way of `TAGS`.
 */
import { type ReactNode, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { Panel, palette, StatusTag } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import type { JourneyCheck } from './journeyChecks'

interface ExpandableJourneyPanelProps {
  title: string
  icon: GlyphName
  subtitle: string
  summary: string
  /**
   * Travels with title, icon and subtitle in the rest props to `Panel`, so it stays reachable
   * while the body is folded.
   */
  headerAction?: ReactNode
  /** For a panel that others can open; without it the panel minds itself. */
  isOpen?: boolean
  /**
   * Belongs together with `isOpen`. With `isOpen` alone a press would change the inner state,
   * which isn't looked at; with `onToggle` alone the inner state would stay false and the panel
   * closed.
   */
  onToggle?: () => void
  /**
   * A function, so that the body's elements aren't even created while the panel is closed. Folding
   * unmounts the body: its store subscriptions end and its local state is lost.
   */
  children: () => ReactNode
}

export function ExpandableJourneyPanel(props: ExpandableJourneyPanelProps) {
  const { summary, children, isOpen: isOpenOutside, onToggle, ...panel } = props
  const [isOpenInside, setOpenInside] = useState(false)
  // `??` and not `||`: a false from the owner is an answer and keeps the panel closed, even if the
  // inner state were true. Only a missing value falls back to the inner state.
  const isOpen = isOpenOutside ?? isOpenInside
  return (
    <Panel {...panel}>
      <Tappable aria-expanded={isOpen} onPress={onToggle ?? (() => setOpenInside(!isOpen))} style={styles.summary}>
        <View style={styles.texts}>
          <Text style={styles.caption}>当前摘要</Text>
          <Text style={styles.text}>{summary}</Text>
        </View>
        <Text style={styles.toggle}>{isOpen ? '收起' : '展开'}</Text>
        <Glyph name={isOpen ? 'chevron-up' : 'chevron-down'} size={16} color={palette.accentText} />
      </Tappable>
      {isOpen ? children() : null}
    </Panel>
  )
}

/**
 * The style gives a height of at least 34, and `hitSlop` adds 6 above and 6 below, so a touch
 * counts over at least 46.
 */
export const PanelAction = ({ label, onPress }: { label: string; onPress: () => void }) => (
  <Tappable hitSlop={6} onPress={onPress} style={styles.action}>
    <Text style={styles.actionLabel}>{label}</Text>
  </Tappable>
)

/**
 * Keyed by the statuses of `JourneyCheck`; a new status needs an entry here before `CheckRow` can
 * show it. `as const` keeps tones and icons as literal types instead of plain strings.
 */
const TAGS = {
  ok: { label: '正常', tone: 'success', icon: 'checkmark-circle-outline' },
  warn: { label: '注意', tone: 'warning', icon: 'alert-circle-outline' },
  bad: { label: '异常', tone: 'danger', icon: 'close-circle-outline' },
} as const

/** A line of the check before a free recording. */
export const CheckRow = ({ label, value, status }: JourneyCheck) => (
  <View style={styles.check}>
    <View style={styles.texts}>
      <Text style={styles.caption}>{label}</Text>
      <Text style={styles.text}>{value}</Text>
    </View>
    <StatusTag {...TAGS[status]} />
  </View>
)

const styles = StyleSheet.create({
  summary: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 8 },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  caption: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  text: { fontSize: 14, lineHeight: 20, color: palette.text },
  toggle: { fontSize: 13, fontWeight: '700', color: palette.accentText },
  action: {
    minHeight: 34,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: 999,
    backgroundColor: palette.accentSoft,
  },
  actionLabel: { fontSize: 13, fontWeight: '800', color: palette.accentText },
  check: { flexDirection: 'row', alignItems: 'center', gap: 10 },
})
