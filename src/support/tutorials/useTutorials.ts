import type { Href } from 'expo-router'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
import { useQuestion } from '@/ui/loading/useLoaded'
import { isFor, unseenCount } from './seenMarks'
import { DEVICE, tutorialsOf, useTutorialStore } from './tutorialStore'

export const tutorialHref = (id: string): Href => ({ pathname: '/tutorial', params: { id } })

export const reloadTutorials = (): Promise<void> =>
  useTutorialStore.getState().load({ accessToken: currentAccessToken(), userId: signedInUserId() })

/** The tutorials with the marks of whoever is there, loaded once for all that show them. */
export function useTutorials() {
  const isHydrated = useAuthStore((state) => state.isHydrated)
  const userId = useAuthStore((state) => state.session?.user.id ?? null)
  const list = useTutorialStore((state) => state.list)
  // Marks of the user before are nobody else's.
  const seen = useTutorialStore((state) => (state.owner === (userId ?? DEVICE) ? state.seen : null))

  // Without consent nothing is loaded until the user asks for it.
  const isWanted = useTutorialStore(({ status }) => isHydrated || status !== 'idle')
  const question = isWanted ? tutorialsOf({ accessToken: currentAccessToken(), userId }) : null
  return { list, seen, loaded: useQuestion(question, '教程加载失败，联网后再试。') }
}

/** How many of the listed tutorials are new or have changed. */
export function useUnseenTutorials(): number {
  const { list, seen } = useTutorials()
  return unseenCount(list?.items.filter(isFor('tutorial_list')) ?? [], seen)
}
