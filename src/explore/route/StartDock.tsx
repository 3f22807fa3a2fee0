/*
 * Pins a bar with one button to the bottom edge, over the page's content. A tap gives feedback
 * first, then opens the start page with nothing but the route's id.
 */
import { useRouter } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { tapFeedback } from '@/ui/cues'
import { READABLE_WIDTH } from '@/ui/screen/AppScreen'
import { useInsets } from '@/ui/screen/insets'
import { PrimaryButton, palette } from '@/ui/screenKit'
import type { ExploreRouteDetail } from '../catalogue'

/** The way to set off, always in reach of the thumb. */
export function StartDock({ route }: { route: Pick<ExploreRouteDetail, 'id' | 'photoEnabled'> }) {
  const router = useRouter()
  const { bottom } = useInsets()
  // This stands below both hooks because React needs them called in the same order on every
  // render, also when nothing is drawn.
  if (!route.photoEnabled) return null
  return (
    <View style={[styles.dock, { paddingBottom: bottom + 12 }]}>
      <View style={styles.inner}>
        <PrimaryButton
          label="出发"
          icon="flag"
          onPress={() => {
            tapFeedback()
            router.push({ pathname: '/explore-start', params: { routeId: route.id } })
          }}
        />
      </View>
    </View>
  )
}

/**
 * The bar spans the full width while its inner part stops at READABLE_WIDTH and stays centred.
 */
const styles = StyleSheet.create({
  dock: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    left: 0,
    paddingTop: 10,
    paddingHorizontal: 18,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  inner: { width: '100%', maxWidth: READABLE_WIDTH, alignSelf: 'center' },
})
