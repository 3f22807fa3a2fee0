import { useEffect, useEffectEvent, useState } from 'react'
import { type DeskAccount, desk } from '@/platform/desk'
import { keepsInMemory } from '@/platform/withoutReload'
import { useAuthStore } from '@/session/authStore'
import { hasSessionEnded } from '@/session/signedInUser'
import { useSmsCode } from './useSmsCode'

type Step = 'sendCode' | 'signIn'

export type SignIn = ReturnType<typeof useSignIn>

/** What the sign-in forms hold. Nothing is sent before the terms are agreed to. */
export function useSignIn() {
  const [tab, setTab] = useState<'login' | 'register'>('login')
  const [method, setMethod] = useState<'password' | 'sms'>('password')
  const [identity, setIdentity] = useState('')
  const [password, setPassword] = useState('')
  const [agreed, setAgreed] = useState(false)
  const [waitingStep, setWaitingStep] = useState<Step | null>(null)
  const sms = useSmsCode()

  // A signed-in user needs none of what the form holds, though it stays for after a sign-out.
  const isWanted = useAuthStore((state) => !state.session || hasSessionEnded(state))
  const isTyped = [identity, password, sms.phone, sms.code].some(Boolean)
  useEffect(() => (isWanted && isTyped ? keepsInMemory('登录表单里填的', () => true) : undefined), [isWanted, isTyped])

  async function handleLogin(): Promise<boolean> {
    await useAuthStore.getState().login({ identity, password })
    return true
  }

  /** Password and code: the forms outlast the sign-in, and the next user of the phone could have them shown. */
  function forgetSecrets() {
    setPassword('')
    sms.setCode('')
  }

  async function run(step: Step) {
    // A second tap comes before the button can show that it is busy.
    if (step === 'signIn' && useAuthStore.getState().isSubmitting) return
    try {
      if (step === 'sendCode') await sms.handleSendSmsCode()
      else if (await (method === 'sms' ? sms.handleSmsLogin() : handleLogin())) forgetSecrets()
    } catch {
      // The session store keeps the failure, and the form shows it.
    }
  }

  const signInFromDesk = useEffectEvent(async (account: DeskAccount) => {
    setTab('login')
    setMethod('password')
    setIdentity(account.identity)
    setPassword(account.password)
    setAgreed(true)
    await useAuthStore.getState().login(account)
    forgetSecrets()
  })
  useEffect(() => desk?.onSignIn((account) => signInFromDesk(account)), [])

  const withTerms = (step: Step) => () => (agreed ? void run(step) : setWaitingStep(step))

  return {
    tab,
    method,
    identity,
    setIdentity,
    password,
    setPassword,
    sms,
    agreed,
    isWaitingForTerms: waitingStep !== null,

    chooseTab(next: 'login' | 'register') {
      setTab(next)
      if (next === 'register') setMethod('sms')
    },

    switchLoginMethod() {
      setMethod(method === 'sms' ? 'password' : 'sms')
      sms.clearMessages()
      useAuthStore.setState({ lastError: null })
    },

    sendCode: withTerms('sendCode'),
    signIn: withTerms('signIn'),
    toggleAgreed: () => setAgreed(!agreed),

    agreeAndContinue() {
      setAgreed(true)
      setWaitingStep(null)
      if (waitingStep) void run(waitingStep)
    },

    dismissTerms: () => setWaitingStep(null),
  }
}
