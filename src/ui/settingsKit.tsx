/*
 * Draws pages of grouped rows: a page frame with a way back and a title, cards that hold the rows,
 * and the rows themselves. The parts are nested by the caller as children and share no state; what
 * a row shows and does comes from its props alone. The frame takes its insets and the way back
 * from hooks, and hands the outcome of an action to the scroll area. Back row and content are both
 * held to the readable width and centred, so they stay in line on a wide screen.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from './Glyph'
import { useGoBack } from './screen/goBack'
import { usePageInsets } from './screen/insets'
import type { Outcome } from './screen/PageOutcome'
import { PageScroll } from './screen/PageScroll'
import { BackButton } from './screen/PageTopBar'
import { READABLE_WIDTH } from './screen/readableWidth'
import { Tappable } from './Tappable'
import { CARD, palette } from './theme'

// The grouped lists of the profile tab and the pages behind it.

interface SettingsPageProps {
  title: string
  /** Where the page returns to, in the words of that place. */
  back?: string
  /** What came of the last thing that was done on the page: in sight wherever on it the button was. */
  outcome?: Outcome
  children?: ReactNode
}

/**
 * `back` changes only the visible words: a screen reader hears 返回 whatever they are, and
 * `useGoBack` decides where the press leads. The top and side insets pad the frame, while the
 * bottom one pads the scrolled content, so that the content can run to the lower edge of the
 * screen and its end still scrolls clear of it. A top inset of 24 puts the back row at 30.
 */
export function SettingsPage({ title, back = '返回', outcome, children }: SettingsPageProps) {
  const goBack = useGoBack()
  const insets = usePageInsets()
  return (
    <View style={[styles.page, { paddingTop: insets.top + 6, paddingLeft: insets.left, paddingRight: insets.right }]}>
      <View style={styles.back}>
        <BackButton label={back} name="返回" onPress={goBack} />
      </View>
      <PageScroll contentStyle={[styles.content, { paddingBottom: insets.bottom + 40 }]} outcome={outcome}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        {children}
      </PageScroll>
    </View>
  )
}

/**
 * The title stands outside the card, because the card clips whatever reaches over its rounded
 * corners.
 */
export function ListGroup({ title, children }: { title?: string; children?: ReactNode }) {
  return (
    <View style={styles.group}>
      {title ? <Text style={styles.groupTitle}>{title}</Text> : null}
      <View style={styles.card}>
        <View style={styles.rows}>{children}</View>
      </View>
    </View>
  )
}

interface ListRowProps {
  label: string
  /** Below the label. */
  detail?: string
  icon?: GlyphName
  value?: string
  valueTone?: 'ok' | 'warn' | 'accent'
  /** Something new waits behind this row; a text says what. */
  dot?: boolean | string
  /**
   * Colours the label alone; icon, value and arrow keep their usual colours.
   */
  danger?: boolean
  onPress?: () => void
}

/**
 * The texts take the free width, which pushes value, dot and arrow to the right edge. `dot` is
 * read twice: whether to draw it, and, when it is a string, what a screen reader says instead of
 * the standard 有新回复.
 */
export function ListRow({ label, detail, icon, value, valueTone, dot, danger, onPress }: ListRowProps) {
  // Built once for both kinds of row, so that they look the same apart from the arrow.
  const content = (
    <>
      {icon ? <Glyph name={icon} size={18} color={palette.accent} /> : null}
      <View style={styles.texts}>
        <Text style={[styles.rowLabel, danger && styles.danger]}>{label}</Text>
        {detail ? <Text style={styles.detail}>{detail}</Text> : null}
      </View>
      {value === undefined ? null : (
        <Text numberOfLines={1} style={[styles.value, valueTone && styles[valueTone]]}>
          {value}
        </Text>
      )}
      {dot ? <View role="img" aria-label={typeof dot === 'string' ? dot : '有新回复'} style={styles.dot} /> : null}
      {onPress ? <Glyph name="chevron-forward" size={16} color={palette.textMuted} /> : null}
    </>
  )
  // Without an action the row is a plain view, so it is neither pressable nor announced as a
  // button.
  if (!onPress) return <View style={styles.row}>{content}</View>
  return (
    <Tappable onPress={onPress} style={styles.row} dim={0.72}>
      {content}
    </Tappable>
  )
}

/**
 * Exported for pages that put their own text between the groups.
 */
export const listStyles = StyleSheet.create({
  /** A short explanation under or between groups. */
  note: { marginHorizontal: 4, fontSize: 12.5, lineHeight: 19, color: palette.textMuted },
})

/**
 * `ok`, `warn` and `accent` are looked up by the name of a row's `valueTone`, so a new tone needs
 * a style of the same name here.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: palette.bg },
  back: {
    width: '100%',
    maxWidth: READABLE_WIDTH,
    alignSelf: 'center',
    alignItems: 'flex-start',
    paddingHorizontal: 16,
  },
  content: {
    width: '100%',
    maxWidth: READABLE_WIDTH,
    alignSelf: 'center',
    gap: 16,
    paddingHorizontal: 16,
    paddingTop: 4,
  },
  title: { fontSize: 22, lineHeight: 30, fontWeight: '800', color: palette.text },
  group: { gap: 8 },
  groupTitle: { marginLeft: 4, fontSize: 13, color: palette.textMuted },
  card: { overflow: 'hidden', borderRadius: 16, ...CARD },
  // The line under the last row disappears below the card's own border.
  rows: { marginBottom: -StyleSheet.hairlineWidth },
  row: {
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.border,
  },
  texts: { flex: 1, gap: 2 },
  detail: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  rowLabel: { fontSize: 15, lineHeight: 21, color: palette.text },
  danger: { color: palette.dangerText },
  value: { maxWidth: '58%', textAlign: 'right', fontSize: 14, color: palette.textSoft },
  ok: { fontWeight: '600', color: palette.successText },
  warn: { fontWeight: '600', color: palette.warningText },
  accent: { fontWeight: '700', color: palette.accentText },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: palette.danger },
})
