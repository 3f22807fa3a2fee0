import { profileOf, useMyProfileText } from '@/accounts/avatar/avatarStore'
import type { SignedInUser } from '@/session/authSession'
import { useQuestion } from '@/ui/loading/useLoaded'
import { defaultPenName } from './siteSubmission'

/** The name to propose to a writer; empty until the profile is there, or when none of its names will do. */
export function useDefaultPenName(user: SignedInUser, isFit?: (name: string) => boolean): string {
  const profile = useMyProfileText(user.userId)
  useQuestion(profile === null ? profileOf(user) : null, '')
  return defaultPenName(profile, isFit)
}
