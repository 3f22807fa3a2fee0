/*
 * Holds the state of an account deletion: the user reads the explanation, proves who they are by
 * password or code, and submits. The deletion status is fetched for the session's token and
 * decides which proof is sent. Sending a code and submitting both run through one helper that
 * keeps busy and error in step.
 */
import { useEffect, useState } from 'react'
import { useAuthStore } from '@/accounts/session/authStore'
import { useCountdown } from '@/accounts/signIn/useCountdown'
import {
  AccountDeletionError,
  type DeletionStatus,
  fetchDeletionStatus,
  sendDeletionCode,
  submitDeletion,
} from './accountDeletion'

const RESEND_AFTER_S = 60

/**
 * Only the texts of AccountDeletionError are meant for the user; any other failure shows the
 * fallback.
 */
const messageOf = (error: unknown, fallback: string) =>
  error instanceof AccountDeletionError ? error.message : fallback

export type DeletionRequest = ReturnType<typeof useDeletionRequest>

/** The way from the explanation over the proof to the submitted request. */
export function useDeletionRequest() {
  const accessToken = useAuthStore((state) => state.session?.accessToken ?? null)
  const [deletionStatus, setDeletionStatus] = useState<DeletionStatus | null>(null)
  const [step, setStep] = useState<'explain' | 'verify' | 'done'>('explain')
  const [checked, setChecked] = useState(false)
  const [input, setInput] = useState('')
  const [resendCountdown, setResendCountdown] = useCountdown()
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)

  useEffect(() => {
    if (!accessToken) return
    // Turned off on unmount or when the token changes, so a late answer for the former token sets
    // neither status nor error.
    let open = true
    fetchDeletionStatus(accessToken).then(
      (status) => open && setDeletionStatus(status),
      (failure) => open && setError(messageOf(failure, '加载失败，请稍后重试。')),
    )
    return () => {
      open = false
    }
  }, [accessToken])

  // Does nothing without a session. The old error goes before the action starts, and busy ends
  // after a failure too.
  async function act(action: (accessToken: string) => Promise<void>) {
    if (!accessToken) return
    setBusy(true)
    setError(null)
    try {
      await action(accessToken)
    } catch (failure) {
      setError(messageOf(failure, '没有成功，请稍后重试。'))
    } finally {
      setBusy(false)
    }
  }

  // Also false while the status is still loading.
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
    toggleChecked: () => setChecked(!checked),
    goToVerify: () => setStep('verify'),

    sendCode: () =>
      act(async (token) => {
        await sendDeletionCode(token)
        // Reached only when the code was sent, so a failed attempt starts no waiting time.
        setResendCountdown(RESEND_AFTER_S)
      }),

    submit: () =>
      act(async (token) => {
        // A password goes out as typed, since spaces may belong to it; a code loses those around
        // it, so ' 123456 ' is sent as '123456'. If the request fails, the step stays where it
        // was.
        setDeletionStatus(await submitDeletion(token, byPassword ? { password: input } : { code: input.trim() }))
        setStep('done')
      }),
  }
}
