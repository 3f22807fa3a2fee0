import { useSessionHasEnded } from '@/session/signedInUser'
import { ErrorText } from '../ErrorText'
import { SignInAgainButton } from '../screen/SignInAgainButton'

/** Why a form wasn't sent. Where only signing in again helps, the way there; what was typed is there afterwards. */
export function FormError({ text }: { text: string | null }) {
  const hasSessionEnded = useSessionHasEnded()
  return (
    <>
      <ErrorText text={text} />
      {text && hasSessionEnded ? <SignInAgainButton /> : null}
    </>
  )
}
