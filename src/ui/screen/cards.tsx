/*
 * Draws the cards that a screen is put together from: a large opening card, a panel with an
 * optional header, and a list row. They hold no state and show just what their props give them.
 * Optional texts and slots are tested for truth, so an empty string leaves out its element, and
 * the gap around it, as a missing one does.
 */
import type { ReactNode } from 'react'
import { type PressableProps, StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '../Glyph'
import { Tappable } from '../Tappable'
import { CARD, palette } from '../theme'

interface HeroCardProps {
  eyebrow?: string
  title: string
  body?: string
  /**
   * Stands below the texts at the left edge, not beside them, because the card lays out its
   * children in a column.
   */
  aside?: ReactNode
}

/** The large card that opens a screen. */
export function HeroCard({ eyebrow, title, body, aside }: HeroCardProps) {
  // The outline comes first so that it is painted beneath the texts, and it ignores touches so
  // that it can't block what `aside` holds. It fills the inside of the card's border, hence its
  // radius of 27: the card's 28 less the border of 1.
  return (
    <View style={styles.hero}>
      <View style={styles.heroOutline} />
      <View style={styles.heroTexts}>
        {eyebrow ? <Text style={styles.eyebrow}>{eyebrow}</Text> : null}
        <Text role="heading" style={styles.heroTitle}>
          {title}
        </Text>
        {body ? <Text style={styles.heroBody}>{body}</Text> : null}
      </View>
      {aside ? <View style={styles.heroAside}>{aside}</View> : null}
    </View>
  )
}

interface PanelProps {
  /** Without a title the panel has no header: icon, subtitle and action are then left out as well. */
  title?: string
  icon?: GlyphName
  subtitle?: string
  /**
   * Ends up at the right edge, since the title takes all the free width; it doesn't shrink, so a
   * long title breaks into more lines instead of squeezing it.
   */
  headerAction?: ReactNode
  children?: ReactNode
}

/** A card that holds one subject of a screen. */
export function Panel({ title, icon, subtitle, headerAction, children }: PanelProps) {
  // The children stand outside the title's condition, so a panel without a title still shows its
  // content.
  return (
    <View style={styles.panel}>
      {title ? (
        <View style={styles.panelHeader}>
          <View style={styles.panelTop}>
            {icon ? <Glyph name={icon} size={18} color={palette.accent} /> : null}
            <Text role="heading" aria-level={2} style={styles.panelTitle}>
              {title}
            </Text>
            {headerAction ? <View style={styles.panelAction}>{headerAction}</View> : null}
          </View>
          {subtitle ? <Text style={styles.panelSubtitle}>{subtitle}</Text> : null}
        </View>
      ) : null}
      {children}
    </View>
  )
}

/**
 * Whether `onPress` is given decides the role: without it the row isn't announced as a button. The
 * row's props are spread after that role, so a `role` added to this list would override it,
 * whereas `style` and `dim` come after the spread and stay fixed.
 */
interface CardRowProps extends Pick<PressableProps, 'aria-label' | 'accessibilityHint' | 'disabled' | 'onPress'> {
  children: ReactNode
  /** Something behind the row waits for the user. */
  isMarked?: boolean
}

/** A row of a list, as a card that opens it. */
export const CardRow = ({ isMarked = false, ...row }: CardRowProps) => (
  <Tappable
    role={row.onPress ? 'button' : undefined}
    {...row}
    style={[styles.row, isMarked && styles.marked]}
    dim={0.72}
  />
)

/**
 * `CARD` is spread last in `row` and `panel`, so it wins over a property of the same name before
 * it. `marked` changes only colours and has to come after `row` in the style array to replace
 * those of the card.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 12, borderRadius: 16, ...CARD },
  marked: { borderColor: palette.warning, backgroundColor: 'rgba(242, 181, 68, 0.14)' },
  hero: {
    gap: 18,
    padding: 22,
    borderRadius: 28,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.dialog,
  },
  heroOutline: {
    ...StyleSheet.absoluteFill,
    borderRadius: 27,
    borderWidth: 1,
    borderColor: palette.accent,
    opacity: 0.16,
    pointerEvents: 'none',
  },
  heroTexts: { gap: 8 },
  eyebrow: {
    fontSize: 12,
    fontWeight: '700',
    letterSpacing: 1.2,
    textTransform: 'uppercase',
    color: palette.accent,
  },
  heroTitle: { fontSize: 28, lineHeight: 36, fontWeight: '700', color: palette.text },
  heroBody: { fontSize: 15, lineHeight: 23, color: palette.textSoft },
  heroAside: { alignItems: 'flex-start' },
  panel: { gap: 12, padding: 16, borderRadius: 20, ...CARD },
  panelHeader: { gap: 4 },
  panelTop: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  panelTitle: { flex: 1, fontSize: 16, lineHeight: 22, fontWeight: '700', color: palette.text },
  panelAction: { flexShrink: 0 },
  panelSubtitle: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
})
