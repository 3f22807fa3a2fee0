/*
 * Lays out a tool's page: a header with the way back, the content, the tool's keys and an overlay
 * on top. `useIsLying` decides whether the keys stand below the content or in a column beside it,
 * and a context tells the components among the keys which of the two it is, so that they can
 * arrange themselves. The page also keeps the screen awake from mounting to unmounting.
 */
import { createContext, type ReactNode, useContext, useEffect } from 'react'
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { keepAwake } from '@/platform/screen/keepAwake'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { useGoBack } from '@/ui/screen/goBack'
import { useInsets } from '@/ui/screen/insets'
import { useIsLying } from '@/ui/screen/useIsLying'
import { Tappable } from '@/ui/Tappable'
import { tp } from './toolPalette'

/** Room below the last thing on a page, for a thumb and the system's bar. */
export const bottomGap = (inset: number): number => Math.max(inset, 16) + 12

/**
 * Compares the window's sides only, so a square window counts as upright. The page's own layout
 * doesn't use this but `useIsLying`.
 */
export function useIsLandscape(): boolean {
  const { width, height } = useWindowDimensions()
  return width > height
}

/**
 * False outside a page's keys. Content and overlay lie outside the provider too, so a button row
 * in a sheet stays side by side even while the page's keys are stacked.
 */
const InSideKeys = createContext(false)
/** Whether the keys around the calling component stand one below the other. */
export const useIsSideKeys = () => useContext(InSideKeys)

interface ToolPageProps {
  title: string
  children: ReactNode
  /**
   * Without it the content gets a plain view that fills the room left, so anything taller than
   * that can't be scrolled to.
   */
  scroll?: boolean
  /** At the end of the title's row. */
  right?: ReactNode
  /** The keys of the tool. */
  footer?: ReactNode
  /** Lies over everything, such as an input sheet. */
  overlay?: ReactNode
}

/** The page of a tool. The screen stays on while it is open. */
export function ToolPage({ title, children, scroll = false, right, footer, overlay }: ToolPageProps) {
  const insets = useInsets()
  const hasSideKeys = useIsLying()
  // What `keepAwake` returns becomes the effect's cleanup, so the arrow must go on returning it.
  useEffect(() => keepAwake('ranvik-tool'), [])

  // The bottom inset is left out here because the keys' part below takes it; adding it would count
  // it twice.
  const edges = { paddingTop: insets.top + 4, paddingLeft: insets.left, paddingRight: insets.right }
  // With keys, the gap is at least 28: an inset of 0 gives 16 + 12, one of 34 gives 46. Without
  // keys, a bare spacer holds the inset free, but only below the content; in a row beside it, its
  // height would do nothing, so it is 0.
  const keys = footer ? (
    <View style={[hasSideKeys ? styles.sideKeys : styles.footer, { paddingBottom: bottomGap(insets.bottom) }]}>
      <InSideKeys.Provider value={hasSideKeys}>{footer}</InSideKeys.Provider>
    </View>
  ) : (
    <View style={{ height: hasSideKeys ? 0 : insets.bottom }} />
  )
  // The overlay comes last because later siblings are drawn over earlier ones. It sits inside the
  // padded view, next to the header and not within the content.
  return (
    <View style={[styles.page, edges]}>
      <Header title={title} right={right} />
      <View style={hasSideKeys ? styles.beside : styles.above}>
        {scroll ? (
          <ScrollView style={styles.body} contentContainerStyle={styles.content} keyboardShouldPersistTaps="handled">
            {children}
          </ScrollView>
        ) : (
          <View style={[styles.body, styles.content]}>{children}</View>
        )}
        {keys}
      </View>
      {overlay}
    </View>
  )
}

function Header({ title, right }: Pick<ToolPageProps, 'title' | 'right'>) {
  const goBack = useGoBack('discover')
  return (
    <View style={styles.header}>
      <HeaderButton icon="chevron-back" label="返回" onPress={goBack} />
      <Text role="heading" numberOfLines={1} style={styles.title}>
        {title}
      </Text>
      <View style={styles.right}>{right}</View>
    </View>
  )
}

/**
 * The button shows just a glyph, so `label` is the name a screen reader gets.
 */
interface HeaderButtonProps {
  icon: GlyphName
  label: string
  onPress: () => void
}

export const HeaderButton = ({ icon, label, onPress }: HeaderButtonProps) => (
  <Tappable aria-label={label} onPress={onPress} style={styles.headerButton} dim={0.6}>
    <Glyph name={icon} size={24} color={tp.text} />
  </Tappable>
)

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: tp.bg },
  header: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 4, paddingHorizontal: 8 },
  headerButton: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  title: { flex: 1, fontSize: 18, lineHeight: 25, fontWeight: '800', color: tp.text },
  right: { flexDirection: 'row', alignItems: 'center', paddingRight: 4 },
  above: { flex: 1 },
  beside: { flex: 1, flexDirection: 'row' },
  body: { flex: 1 },
  content: { flexGrow: 1, gap: 10, paddingHorizontal: 12, paddingTop: 4, paddingBottom: 12 },
  footer: { gap: 8, paddingHorizontal: 12, paddingTop: 8 },
  sideKeys: { width: 168, gap: 8, paddingRight: 12, paddingTop: 4 },
})
