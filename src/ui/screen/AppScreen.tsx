import type { ReactElement, ReactNode } from 'react'
import {
  RefreshControl,
  type RefreshControlProps,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { palette } from '../theme'
import { AuthTopButton } from './AuthTopButton'
import { usePageInsets } from './insets'
import { PageFoot } from './PageFoot'
import { type Outcome, PageOutcome } from './PageOutcome'
import { PageScroll } from './PageScroll'
import { READABLE_WIDTH } from './readableWidth'

interface AppScreenProps {
  children?: ReactNode
  /** In place of children, for content without an end in sight: a list that scrolls by itself, with the page's margins. */
  list?: (
    contentStyle: StyleProp<ViewStyle>,
    refreshControl: ReactElement<RefreshControlProps> | undefined,
  ) => ReactNode
  /** Off: a fixed view that fills the screen. */
  scroll?: boolean
  /** Pull to refresh, on a screen that scrolls. */
  onRefresh?: () => void
  refreshing?: boolean
  compactTop?: boolean
  compactBottom?: boolean
  /** No padding and no gap at all. */
  fullBleed?: boolean
  /** A plain background of this colour, without the decorative discs. */
  surfaceColor?: string
  hideAuthButton?: boolean
  /** What came of the last thing that was done on the page: in sight wherever on it the button was. */
  outcome?: Outcome
  /** Stays below the page, however far it is scrolled. */
  footer?: ReactNode
}

/** The frame of every screen. */
export function AppScreen({
  children,
  list,
  scroll = true,
  onRefresh,
  refreshing = false,
  compactTop = false,
  compactBottom = false,
  fullBleed = false,
  surfaceColor,
  hideAuthButton = false,
  outcome,
  footer,
}: AppScreenProps) {
  const { top, right, bottom, left } = usePageInsets()
  const hasFoot = Boolean(footer)
  const below = hasFoot ? 0 : bottom
  const spacing = fullBleed ? null : [styles.content, compactTop && styles.compactTop]
  const foot = fullBleed ? 0 : compactBottom ? 14 : 120
  const scrolled = [spacing, !fullBleed && styles.readable, { paddingBottom: foot + below }]
  const refreshControl = onRefresh && (
    <RefreshControl
      refreshing={refreshing}
      onRefresh={onRefresh}
      colors={[palette.accent]}
      tintColor={palette.accent}
      progressBackgroundColor={palette.surface}
    />
  )

  return (
    <View
      style={[
        styles.screen,
        { paddingTop: top, paddingRight: right, paddingLeft: left },
        surfaceColor ? { backgroundColor: surfaceColor } : null,
      ]}
    >
      {surfaceColor ? null : (
        <View style={styles.backdrop}>
          <View style={styles.warmDisc} />
          <View style={styles.coolDisc} />
        </View>
      )}
      {hideAuthButton ? null : <AuthTopButton />}
      {list ? (
        list(scrolled, refreshControl)
      ) : scroll ? (
        <PageScroll contentStyle={scrolled} outcome={outcome} hasFoot={hasFoot} refreshControl={refreshControl}>
          {children}
        </PageScroll>
      ) : (
        <View style={[styles.fixed, spacing, { paddingBottom: foot + below }]}>{children}</View>
      )}
      {scroll && !list ? null : <PageOutcome {...outcome} hasFoot={hasFoot} />}
      {footer ? <PageFoot>{footer}</PageFoot> : null}
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: palette.bg },
  backdrop: { ...StyleSheet.absoluteFill, overflow: 'hidden', pointerEvents: 'none' },
  warmDisc: {
    position: 'absolute',
    top: -40,
    right: -20,
    width: 160,
    height: 160,
    borderRadius: 80,
    backgroundColor: palette.orbWarm,
  },
  coolDisc: {
    position: 'absolute',
    bottom: 120,
    left: -40,
    width: 180,
    height: 180,
    borderRadius: 90,
    backgroundColor: palette.orbCool,
  },
  fixed: { flex: 1 },
  content: { paddingHorizontal: 16, paddingTop: 82, gap: 16 },
  compactTop: { paddingTop: 22 },
  readable: { width: '100%', maxWidth: READABLE_WIDTH, alignSelf: 'center' },
})
