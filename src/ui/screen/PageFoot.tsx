import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { palette } from '../theme'
import { usePageInsets } from './insets'
import { READABLE_WIDTH } from './readableWidth'

/** Stays below the scrolling part of a page: what the page is for, always in reach of the thumb. */
export function PageFoot({ children }: { children: ReactNode }) {
  const { bottom } = usePageInsets()
  return (
    <View style={[styles.foot, { paddingBottom: bottom + 12 }]}>
      <View style={styles.inner}>{children}</View>
    </View>
  )
}

const SIDE = 16

const styles = StyleSheet.create({
  foot: {
    paddingTop: 10,
    paddingHorizontal: SIDE,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  // As wide as the cards above it.
  inner: { width: '100%', maxWidth: READABLE_WIDTH - 2 * SIDE, alignSelf: 'center', gap: 8 },
})
