import { useRef, useState } from 'react'
import { errorText } from '@/server/apiRequest'
import { requestSmsLoginCode } from '@/session/authApi'
import { useAuthStore } from '@/session/authStore'
import { isSmsCode, normalizeMainlandPhone } from './smsSignIn'
import { unheardCodes } from './unheardCodes'
import { useCountdown } from './useCountdown'

const INVALID_PHONE = '请输入正确的手机号。'

/** The phone number, the code that is sent to it, and the wait before another may be asked for. */
export function useSmsCode() {
  const [phone, setPhone] = useState('')
  const [code, setCode] = useState('')
  const [sending, setSending] = useState(false)
  /** Of two quick taps the second would be refused, and its refusal shown in place of the notice. */
  const isSending = useRef(false)
  const [resendCountdown, setResendCountdown] = useCountdown()
  const [error, setError] = useState<string | null>(null)
  const [notice, setNotice] = useState<string | null>(null)
  const [unheard] = useState(unheardCodes)

  async function handleSendSmsCode() {
    if (isSending.current || resendCountdown > 0) return
    const number = normalizeMainlandPhone(phone)
    if (!number) return setError(INVALID_PHONE)
    isSending.current = true
    setSending(true)
    setError(null)
    setNotice(null)
    try {
      const { expiresInSeconds, resendAfterSeconds } = await requestSmsLoginCode(number)
      setResendCountdown(resendAfterSeconds)
      setNotice(`验证码已发送，${Math.round(expiresInSeconds / 60)} 分钟内有效。`)
    } catch (failure) {
      const maybeSent = unheard(failure, number)
      if (maybeSent) setNotice(maybeSent)
      else setError(errorText(failure, '验证码发送失败，请稍后重试。'))
    } finally {
      isSending.current = false
      setSending(false)
    }
  }

  /** False when something has to be typed first. */
  async function handleSmsLogin(): Promise<boolean> {
    const number = normalizeMainlandPhone(phone)
    if (!number || !isSmsCode(code)) {
      setError(number ? '请输入 6 位验证码。' : INVALID_PHONE)
      return false
    }
    setError(null)
    await useAuthStore.getState().loginWithSms({ phone: number, code: code.trim() })
    return true
  }

  function clearMessages() {
    setError(null)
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
