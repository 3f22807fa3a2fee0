/*
 * Holds the state of the deletion request and the actions that move it from explaining over
 * verifying to done. The status loaded from the server decides which proof is asked for; a
 * successful submit puts its own answer in that status's place. Failures take two ways: those of
 * sending a code become the notice, those of submitting become the error.
 */
import { useState } from 'react'
import { unheardCodes } from '@/accounts/signIn/unheardCodes'
import { useCountdown } from '@/accounts/signIn/useCountdown'
import { useSignedInUser } from '@/session/signedInUser'
import { useLoaded } from '@/ui/loading/useLoaded'
import { useTask } from '@/ui/useTask'
import { type DeletionStatus, fetchDeletionStatus, sendDeletionCode, submitDeletion } from './accountDeletion'

const RESEND_AFTER_S = 60

export type DeletionRequest = ReturnType<typeof useDeletionRequest>

/** The way from the explanation over the proof to the submitted request. */
export function useDeletionRequest() {
  const { userId = null, accessToken = null } = useSignedInUser() ?? {}
  const loaded = useLoaded(
    userId && 'account-deletion',
    () => fetchDeletionStatus(accessToken ?? ''),
    '加载失败，请稍后重试。',
  )
  const [submitted, setSubmitted] = useState<DeletionStatus | null>(null)
  const [step, setStep] = useState<'explain' | 'verify' | 'done'>('explain')
  const [checked, setChecked] = useState(false)
  const [input, setInput] = useState('')
  const [resendCountdown, setResendCountdown] = useCountdown()
  const { busy, error, run } = useTask('没有成功，请稍后重试。')
  // unheardCodes is passed, not called, so React runs it once on the first render and the same
  // function serves for as long as the page is mounted.
  const [unheard] = useState(unheardCodes)
  const [notice, setNotice] = useState<string | null>(null)

  // The answer to the submit is newer than what was loaded, and the last step takes its due date
  // from it.
  const deletionStatus = submitted ?? loaded.data
  const byPassword = deletionStatus?.method === 'password'

  return {
    isSignedIn: accessToken !== null,
    deletionStatus,
    byPassword,
    step,
    checked,
    input,
    setInput,
    resendCountdown,
    busy,
    error,
    loaded,
    toggleChecked: () => setChecked(!checked),
    goToVerify: () => setStep('verify'),

    notice,

    // The countdown starts only once the send succeeded, so after a failure the user can try again
    // at once. The failure is caught inside the task, or it would show up as the page's error
    // instead of the notice.
    async sendCode() {
      if (!accessToken) return
      setNotice(null)
      const send = () => sendDeletionCode(accessToken).then(() => setResendCountdown(RESEND_AFTER_S))
      await run(() => send().catch((failure) => setNotice(unheard(failure))))
    },

    async submit() {
      if (!accessToken) return
      setNotice(null)
      // A code is trimmed, ' 123456 ' goes out as '123456', but a password is sent as typed, since
      // spaces can belong to it. If this fails the step stays, with the input still in the field.
      await run(
        () => submitDeletion(accessToken, byPassword ? { password: input } : { code: input.trim() }),
        (status) => {
          setSubmitted(status)
          setStep('done')
        },
      )
    },
  }
}
