import type { Href } from 'expo-router'
import { useState } from 'react'
import { requirePrivacyConsent } from '@/consent/privacyStore'
import { now } from '@/platform/clock'
import { errorText } from '@/server/apiRequest'
import { useSignedInUser } from '@/session/signedInUser'
import { ActionBar } from '@/ui/detailKit'
import { appAlert } from '@/ui/dialogs/dialogs'
import { useSignInFrom } from '@/ui/screen/signInFrom'
import { RegistrationSheet, type RegistrationTarget } from './RegistrationSheet'
import type { Registration } from './registration'
import { cancelExplore, cancelRace, joinDemoRace } from './registrationApi'
import { type RegistrationBarModel, registrationBar } from './registrationBar'

interface RegistrationActionBarProps extends RegistrationTarget {
  registration: Registration | null
  /** With which the page was opened. */
  inviteCode?: string
  demo?: boolean
  /** The page's own line, for when the server says nothing about a registration. */
  fallback: Parameters<typeof ActionBar>[0]
  /** The page itself, to come back to after signing in. */
  page: Href
  onChanged: (registration: Registration | null) => void
  onOpenTrip: () => void
}

/** At the bottom of an event's page: how the user stands to it, and what they can do. */
export function RegistrationActionBar(props: RegistrationActionBarProps) {
  const { registration, inviteCode, demo, fallback, page, onChanged, onOpenTrip, ...target } = props
  const { kind, targetId } = target
  const user = useSignedInUser()
  const signInFrom = useSignInFrom()
  const [isOpen, setOpen] = useState(false)
  const [isJoining, setJoining] = useState(false)

  const inviteRequired = registration?.inviteRequired ?? false
  const presetCode = inviteRequired ? inviteCode : undefined
  const isOpened = presetCode !== undefined && registration?.state === 'invite_required'
  const bar = registrationBar(isOpened ? { ...registration, state: 'open' } : registration, { now: now(), kind, demo })
  if (!bar) return <ActionBar {...fallback} />

  async function joinDemo() {
    if (!user || isJoining) return
    setJoining(true)
    try {
      onChanged(await joinDemoRace(user.accessToken, targetId))
      appAlert('已加入', '去「行程」下载路书、查看罚规，到发车点就能出发。', [
        { text: '稍后', style: 'cancel' },
        { text: '去行程', onPress: onOpenTrip },
      ])
    } catch (error) {
      appAlert('没有加入成功', errorText(error, '请稍后重试。'))
    } finally {
      setJoining(false)
    }
  }

  async function cancel() {
    if (!user) return
    try {
      onChanged(await (kind === 'race' ? cancelRace : cancelExplore)(user.accessToken, targetId))
    } catch (error) {
      appAlert('没有取消成功', errorText(error, '请稍后重试。'))
    }
  }

  const register = () => (user ? setOpen(true) : signInFrom(page))
  const actions: Record<RegistrationBarModel['action'], () => void> = {
    none: () => {},
    login: () => {
      if (requirePrivacyConsent()) signInFrom(page)
    },
    register,
    invite: register,
    trip: onOpenTrip,
    demo_join: joinDemo,
    cancel: () =>
      appAlert('取消报名？', '取消后要重新报名，名额不保留。', [
        { text: '再想想', style: 'cancel' },
        { text: '取消报名', style: 'destructive', onPress: cancel },
      ]),
  }

  function submitted(answer: Registration | null) {
    setOpen(false)
    onChanged(answer)
    if (answer?.state === 'joined') appAlert('报名成功', '你已加入，在「行程」里能看到它。')
    else appAlert('报名已提交', '组织方审核通过后，在「行程」里就能看到它。审核前可以自己取消。')
  }

  return (
    <>
      <ActionBar
        title={bar.title}
        body={bar.body ?? undefined}
        action={
          bar.label === null
            ? undefined
            : {
                label: isJoining ? '正在加入…' : bar.label,
                disabled: bar.disabled || isJoining,
                onPress: actions[bar.action],
              }
        }
      />
      {user ? (
        <RegistrationSheet
          key={user.userId}
          {...target}
          visible={isOpen}
          user={user}
          inviteRequired={inviteRequired}
          presetCode={presetCode}
          onClose={() => setOpen(false)}
          onSubmitted={submitted}
        />
      ) : null}
    </>
  )
}
