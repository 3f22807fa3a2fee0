/*
 * Offers the tutorials meant for the new-user banner in a card, until the card is pressed or
 * dismissed. Both ways call dismissBanner, and the store's flag then keeps it hidden.
 */
import { router } from 'expo-router'
import { useAuthStore } from '@/session/authStore'
import { OfferCard } from '@/ui/OfferCard'
import { isFor, isNewUser } from './seenMarks'
import { useTutorialStore } from './tutorialStore'
import { useTutorials } from './useTutorials'

/** For accounts of the last days, until it was answered once. */
export function NewUserBanner() {
  const { list } = useTutorials()
  const createdAt = useAuthStore((state) => state.session?.user.createdAt)
  // Compared with false itself, so the banner also stays hidden while there are no flags yet.
  const isOpen = useTutorialStore(({ flags }) => flags?.bannerDismissed === false)
  const { dismissBanner } = useTutorialStore.getState()
  const items = list?.items.filter(isFor('new_user_banner')) ?? []
  if (!isOpen || items.length === 0 || !isNewUser(createdAt)) return null
  // One item of another kind is enough for the general word: two videos and an article give 3
  // 个小教程.
  const what = items.every(({ kind }) => kind === 'video') ? '个短视频' : '个小教程'

  return (
    <OfferCard
      icon="play"
      title={`新手上路：${items.length} ${what}带你用会Ranvik`}
      onPress={() => {
        dismissBanner()
        router.push('/tutorials')
      }}
      onDismiss={dismissBanner}
      dismissLabel="关掉新手横幅"
    />
  )
}
