import { useAuthStore } from '@/session/authStore'
import { useSignInFrom } from '../screen/signInFrom'
import { EmptyState, PrimaryButton, SecondaryButton } from '../screenKit'
import type { Loaded } from './useLoaded'

interface Props extends Pick<Loaded<unknown>, 'error' | 'isLoading'> {
  reload: () => void
  title?: string
  retryLabel?: string
}

/** In place of what didn't load: why, and the way to another try. Nothing while all is well. */
export const LoadFailed = ({ title = '没加载出来', retryLabel = '重试', error, isLoading, reload }: Props) =>
  error ? (
    <EmptyState
      icon="cloud-offline-outline"
      title={title}
      body={error}
      action={
        <>
          <SignInAgain />
          <SecondaryButton
            label={isLoading ? '正在重试…' : retryLabel}
            icon="refresh-outline"
            disabled={isLoading}
            onPress={reload}
          />
        </>
      }
    />
  ) : null

/** An ended session may be the reason, and then no other try helps. */
function SignInAgain() {
  const hasEnded = useAuthStore((state) => state.connectionStatus === 'reauth_required')
  const signInFrom = useSignInFrom()
  return hasEnded ? <PrimaryButton label="重新登录" icon="log-in-outline" onPress={() => signInFrom()} /> : null
}
