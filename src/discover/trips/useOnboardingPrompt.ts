import { router, useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { useGrowthStore } from '@/accounts/growth/growthStore'
import { isExecutionActive } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import type { SignedInUser } from '@/session/authSession'
import { signedInUserId } from '@/session/signedInUser'

/** A driver who waits for the start, or drives, has no time for questions. */
function isDriving(): boolean {
  const { status } = useExecutionStore.getState().execution
  return isExecutionActive(status) || status === 'waiting_start'
}

/** Asks a new user once what they like. Another page that has opened meanwhile isn't covered: there will be a next time. */
export function useOnboardingPrompt(user: SignedInUser): void {
  const isFocused = useIsFocused()

  const ask = useEffectEvent(async () => {
    const known = useGrowthStore.getState()
    const isAnswered = known.userId === user.userId && known.preferences?.onboardingPrompt === false
    if (isAnswered || known.onboardingShown || isDriving()) return
    const preferences = await useGrowthStore.getState().loadPreferences(user)
    const { onboardingShown, markOnboardingShown } = useGrowthStore.getState()
    if (!preferences?.onboardingPrompt || onboardingShown || isDriving()) return
    if (signedInUserId() !== user.userId || router.canDismiss()) return
    markOnboardingShown()
    router.push({ pathname: '/preferences', params: { onboarding: '1' } })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each time the tab comes to the front, and for each user
  useEffect(() => {
    void ask()
  }, [user, isFocused])
}
