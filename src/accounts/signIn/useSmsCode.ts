/*
 * Holds the typed phone number and code, and takes them through two steps: asking for a code, then
 * signing in with it. Both steps read the number in its normalized form and stop with an error
 * before any request when it is invalid.
 */
import { useState } from 'react'
import { requestSmsLoginCode } from '@/session/authApi'
import { useAuthStore } from '@/session/authStore'
import { useTask } from '@/ui/useTask'
import { isSmsCode, normalizeMainlandPhone } from './smsSignIn'
import { unheardCodes } from './unheardCodes'
import { useCountdown } from './useCountdown'

const INVALID_PHONE = '请输入正确的手机号。'

/** The phone number, the code that is sent to it, and the wait before another may be asked for. */
export function useSmsCode() {
  const [phone, setPhone] = useState('')
  const [code, setCode] = useState('')
  const [resendCountdown, setResendCountdown] = useCountdown()
  const { busy: sending, error, run, fail, clearError } = useTask('验证码发送失败，请稍后重试。')
  const [notice, setNotice] = useState<string | null>(null)
  // React calls unheardCodes once and keeps the function it returns, so the memory of a lost
  // answer lasts across renders.
  const [unheard] = useState(unheardCodes)

  async function handleSendSmsCode() {
    if (resendCountdown > 0) return
    const number = normalizeMainlandPhone(phone)
    if (!number) return fail(INVALID_PHONE)
    setNotice(null)
    const send = async () => {
      const { expiresInSeconds, resendAfterSeconds } = await requestSmsLoginCode(number)
      // Only an answer starts the wait. After a lost one the user can ask again at once, and
      // unheard deals with the refusal.
      setResendCountdown(resendAfterSeconds)
      return `验证码已发送，${Math.round(expiresInSeconds / 60)} 分钟内有效。`
    }
    // A code that may have been sent ends as a notice; other failures are thrown on to run.
    await run(() => send().catch((failure) => unheard(failure, number)), setNotice)
  }

  /** False when something has to be typed first. */
  async function handleSmsLogin(): Promise<boolean> {
    const number = normalizeMainlandPhone(phone)
    if (!number || !isSmsCode(code)) {
      fail(number ? '请输入 6 位验证码。' : INVALID_PHONE)
      return false
    }
    clearError()
    await useAuthStore.getState().loginWithSms({ phone: number, code: code.trim() })
    return true
  }

  function clearMessages() {
    clearError()
    setNotice(null)
  }

  return {
    phone,
    setPhone,
    code,
    setCode,
    sending,
    resendCountdown,
    error,
    notice,
    handleSendSmsCode,
    handleSmsLogin,
    clearMessages,
  }
}
