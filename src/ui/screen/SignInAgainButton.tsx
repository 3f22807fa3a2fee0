import { useSessionHasEnded } from '@/session/signedInUser'
import { PrimaryButton } from './buttons'
import { useSignInFrom } from './signInFrom'

/** For data that waits for the driver rather than for the network. */
export const SIGN_IN_TO_SEND = '要重新登录才能上传。数据都在手机里，登录后会自动上传。'

interface SignInAgainButtonProps {
  size?: 'compact'
  /** By default for a session that has ended. A page may need it also after a sign-out. */
  isNeeded?: boolean
}

export function SignInAgainButton({ size, isNeeded }: SignInAgainButtonProps) {
  const signInFrom = useSignInFrom()
  const hasSessionEnded = useSessionHasEnded()
  if (!(isNeeded ?? hasSessionEnded)) return null
  return <PrimaryButton size={size} label="重新登录" icon="log-in-outline" onPress={() => signInFrom()} />
}
