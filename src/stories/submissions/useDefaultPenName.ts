import { useEffect } from 'react'
import { useAvatarStore, useMyProfileText } from '@/accounts/avatar/avatarStore'
import type { SignedInUser } from '@/session/authSession'
import { defaultPenName } from './siteSubmission'

/** The name to propose to a writer; empty until the profile is there, or when none of its names will do. */
export function useDefaultPenName({ userId, accessToken }: SignedInUser, isFit?: (name: string) => boolean): string {
  const profile = useMyProfileText(userId)
  const isMissing = profile === null
  useEffect(() => {
    if (isMissing) void useAvatarStore.getState().load({ userId, accessToken })
  }, [isMissing, userId, accessToken])
  return defaultPenName(profile, isFit)
}
