/*
 * Shows the share picture of one journey and offers to save or share it; without a journey id it
 * says that none was given. The loaded card goes two ways: to the card actions, which decide when
 * the buttons work, and to a picture URI for the preview. The preview area reports its measured
 * size, from which the picture's frame is worked out.
 */
import { useState } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import { usePictureUri } from '@/platform/pictures/pictureFiles'
import { cardFrame } from '@/results/share/cardFrame'
import { useCardActions } from '@/results/share/useCardActions'
import type { SignedInUser } from '@/session/authSession'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { ActionRow, AppScreen, EmptyState, PrimaryButton, SecondaryButton } from '@/ui/screenKit'
import { CARD_FAILED, loadJourneyCard } from './journeyCard'

/** The journey as a picture, to keep or to send. */
export const ExploreShareScreen = ({ journeyId }: { journeyId?: string }) => (
  <SignedInOnly notice="登录后才能查看分享图。">
    {(user) =>
      journeyId ? (
        <Share journeyId={journeyId} user={user} />
      ) : (
        <AppScreen compactTop hideAuthButton>
          <PageTopBar title="分享这段旅程" />
          <EmptyState icon="image-outline" title="没有分享图" body="没有指定旅程。" />
        </AppScreen>
      )
    }
  </SignedInOnly>
)

function Share({ journeyId, user: { accessToken } }: { journeyId: string; user: SignedInUser }) {
  // The journey's id is part of the key, so another journey gets a card of its own.
  const card = useLoaded(`journey-card ${journeyId}`, () => loadJourneyCard(journeyId, accessToken), CARD_FAILED, {
    answer: 'held',
  })
  const { isReady, outcome, save, share } = useCardActions('分享这段旅程', card.data)
  const uri = usePictureUri(card.data)
  // Zero until the first layout, which gives the frame no width until the space is known.
  const [room, setRoom] = useState({ width: 0, height: 0 })
  return (
    <AppScreen
      compactTop
      compactBottom
      hideAuthButton
      scroll={false}
      outcome={outcome}
      footer={
        <ActionRow>
          <SecondaryButton label="保存图片" disabled={!isReady} onPress={save} />
          <PrimaryButton label="分享到微信 / 朋友圈" icon="share-social" disabled={!isReady} onPress={share} />
        </ActionRow>
      }
    >
      <PageTopBar title="分享这段旅程" />
      <View style={styles.preview} onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout)}>
        {uri ? <Card uri={uri} room={room} /> : <NotLoaded {...card} retryLabel="点击重试" />}
      </View>
    </AppScreen>
  )
}

/** As large as there is room for, in the picture's own shape once that is known. */
function Card({ uri, room }: { uri: string; room: { width: number; height: number } }) {
  // A guess for the first frame, replaced when the picture has loaded.
  const [aspectRatio, setRatio] = useState(3 / 4)
  // A size of zero is ignored, since it would give no usable ratio; if measuring fails, the
  // present ratio stays.
  const measure = () =>
    Image.getSize(
      uri,
      (width, height) => width > 0 && height > 0 && setRatio(width / height),
      () => {},
    )
  // The tighter side decides. At 3 / 4, a room of 360 by 600 gives min(360, 450) = 360 wide and
  // 480 high; one of 400 by 400 gives 300 wide and 400 high.
  return (
    <View style={[styles.frame, { width: Math.min(room.width, room.height * aspectRatio), aspectRatio }]}>
      <Image aria-label="旅程分享图" source={{ uri }} resizeMode="contain" onLoad={measure} style={styles.picture} />
    </View>
  )
}

const styles = StyleSheet.create({
  preview: { flex: 1, justifyContent: 'center' },
  frame: { ...cardFrame, alignSelf: 'center' },
  picture: { width: '100%', height: '100%', borderRadius: 17 },
})
