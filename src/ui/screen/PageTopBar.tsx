import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Glyph } from '../Glyph'
import { Tappable } from '../Tappable'
import { palette } from '../theme'
import { useGoBack } from './goBack'

interface BackButtonProps {
  onPress: () => void
  /** Where it leads, in the words of that place. */
  label?: string
  /** For a screen reader. */
  name?: string
}

/** The way back at the top left of a page. */
export const BackButton = ({ onPress, label = '返回', name }: BackButtonProps) => (
  <Tappable aria-label={name} onPress={onPress} style={styles.back} dim={0.6}>
    <Glyph name="chevron-back" size={20} color={palette.textSoft} />
    <Text style={styles.backLabel}>{label}</Text>
  </Tappable>
)

interface TopBarProps {
  /** Pages with a large title of their own below have none here. */
  title?: string
  /** The tab that the page belongs to, for when it was opened first. */
  home?: Parameters<typeof useGoBack>[0]
  /** Where the page returns to, in the words of that place. */
  back?: string
  /** In place of the usual way back. */
  onBack?: () => void
  /** Stands at the right end. */
  children?: ReactNode
}

/** The way back, with the page's title in the middle. The first child of a page with `compactTop`. */
export function PageTopBar({ title, home, back, onBack, children }: TopBarProps) {
  const goBack = useGoBack(home)
  return (
    <View style={[styles.bar, !title && styles.aboveTitle]}>
      {/* Both sides are as wide as each other only to keep a title in the middle. */}
      <View style={title ? [styles.side, styles.start] : null}>
        <BackButton onPress={onBack ?? goBack} label={back} name={back && `返回${back}`} />
      </View>
      {title ? (
        <Text role="heading" numberOfLines={1} style={styles.title}>
          {title}
        </Text>
      ) : null}
      <View style={[styles.side, styles.end]}>{children}</View>
    </View>
  )
}

const styles = StyleSheet.create({
  // Higher than other content begins, so that the way back stands at one place on all pages.
  bar: { minHeight: 44, marginTop: -16, flexDirection: 'row', alignItems: 'center', gap: 8 },
  aboveTitle: { marginBottom: -10 },
  side: { flex: 1, alignItems: 'flex-start' },
  // A long title leaves the way back whole.
  start: { minWidth: 66 },
  end: { alignItems: 'flex-end' },
  // The glyph's own margin hangs out, so that the arrow stands in line with the cards.
  back: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 2, marginLeft: -6, paddingRight: 6 },
  backLabel: { fontSize: 14, lineHeight: 20, color: palette.textSoft },
  title: { flexShrink: 1, fontSize: 17, lineHeight: 24, fontWeight: '800', color: palette.text },
})
