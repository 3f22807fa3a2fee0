import { useSessionHasEnded } from '@/session/signedInUser'
import { SignInAgainButton } from '../screen/SignInAgainButton'
import { EmptyState, SecondaryButton } from '../screenKit'
import type { Loaded } from './useLoaded'

interface Props extends Pick<Loaded<unknown>, 'error' | 'isLoading'> {
  reload: () => void
  title?: string
  retryLabel?: string
}

/** In place of what didn't load: why, and the way to another try. Nothing while all is well. */
export function LoadFailed({ title = '没加载出来', retryLabel = '重试', error, isLoading, reload }: Props) {
  // An ended session may be the reason, and then no other try helps.
  const hasSessionEnded = useSessionHasEnded()
  return error ? (
    <EmptyState
      icon={hasSessionEnded ? 'person-circle-outline' : 'cloud-offline-outline'}
      title={title}
      body={error}
      action={
        <>
          <SignInAgainButton />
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
}
