/*
 * Docks one button at the bottom of a route, which either sets off or leads back to the journey
 * under way on it. The trip store decides which, and the photo store adds a note once pictures
 * were taken here. Both are read only where their owner is the signed-in user, so another
 * account's data does not show.
 */
import { router } from 'expo-router'
import { StyleSheet, Text, View } from 'react-native'
import { useSignedInUser } from '@/session/signedInUser'
import { tapFeedback } from '@/ui/cues'
import { PageFoot } from '@/ui/screen/PageFoot'
import { PrimaryButton, palette } from '@/ui/screenKit'
import { useExplorePhotoStore } from '../photos/explorePhotoStore'
import { useExploreTripStore } from '../tripStore'
import type { ExploreRouteDetail } from './routeRecords'

/** The way to set off, or back to the journey, always in reach of the thumb. */
export function StartDock({ route }: { route: Pick<ExploreRouteDetail, 'id' | 'photoEnabled'> }) {
  const userId = useSignedInUser()?.userId
  // A journey on another route, or a finished one, does not count, and the button then offers a
  // new start.
  const isUnderWay = useExploreTripStore(
    ({ userId: owner, journey }) => owner === userId && journey?.routeId === route.id && journey.status !== 'finished',
  )
  // Gives the number and not the filtered list, which would be a new array on every read.
  const photos = useExplorePhotoStore(({ userId: owner, records }) =>
    owner === userId ? records.filter(({ routeId }) => routeId === route.id).length : 0,
  )
  // Without photoEnabled nobody can set off from here, but a journey already under way keeps its
  // way back.
  if (!route.photoEnabled && !isUnderWay) return null
  return (
    <View style={styles.dock}>
      <PageFoot>
        {photos > 0 ? (
          <Text style={styles.note}>这条路线已拍 {photos} 张 · 存在手机里，回来后挑着用在旅程故事里</Text>
        ) : null}
        <PrimaryButton
          label={isUnderWay ? '回到这段旅程' : '出发'}
          icon={isUnderWay ? 'navigate' : 'flag'}
          onPress={() => {
            tapFeedback()
            if (isUnderWay) router.push('/explore-trip')
            else router.push({ pathname: '/explore-start', params: { routeId: route.id } })
          }}
        />
      </PageFoot>
    </View>
  )
}

const styles = StyleSheet.create({
  dock: { position: 'absolute', right: 0, bottom: 0, left: 0 },
  note: { textAlign: 'center', fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
