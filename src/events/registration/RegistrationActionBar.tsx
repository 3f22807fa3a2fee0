import type { Href } from 'expo-router'
import { useState } from 'react'
import { requirePrivacyConsent } from '@/consent/privacyStore'
import { now } from '@/platform/clock'
import { mayBeOther } from '@/server/confirmed'
import { useSignedInUser } from '@/session/signedInUser'
import { ActionBar } from '@/ui/detailKit'
import { appAlert } from '@/ui/dialogs/dialogs'
import { useSignInFrom } from '@/ui/screen/signInFrom'
import { useTask } from '@/ui/useTask'
import { RegistrationSheet, type RegistrationTarget } from './RegistrationSheet'
import { isTakingPart, type Registration } from './registration'
import { cancelExplore, cancelRace, joinDemoRace } from './registrationApi'
import { type RegistrationBarModel, registrationBar } from './registrationBar'

interface RegistrationActionBarProps extends RegistrationTarget {
  registration: Registration | null
  /** The code with which the page was opened. */
  inviteCode?: string
  demo?: boolean
  /** The page's own line, for when the server says nothing about a registration. */
  fallback: Parameters<typeof ActionBar>[0]
  /** The page itself, to come back to after signing in. */
  page: Href
  onChanged: (registration: Registration | null) => void
  onOpenTrip: () => void
  /** Leads to the routes, for who takes part. */
  onShowRoutes?: () => void
}

const TRY_AGAIN = '请稍后重试。'

const JOINED = { title: '报名成功', body: '你已加入，在「行程」里能看到它。', mend: '请联系组织方更正' }
const WAITING = {
  title: '报名已提交',
  body: '组织方审核通过后，在「行程」里就能看到它。审核前可以自己取消。',
  mend: '可以取消报名后重新提交',
}

/**
 * At the bottom of an event's page: how the user stands to it, and what they can do. From here `RegistrationSheet` sends a
 * registration by `registrationApi.ts`. After each such change the server is asked anew for all that is on the screen: so
 * the page hears of it, and once the user has joined, `useMyEvents` brings the event into their list.
 */
export function RegistrationActionBar(props: RegistrationActionBarProps) {
  const { registration, inviteCode, demo, fallback, page, onChanged, onOpenTrip, onShowRoutes, ...target } = props
  const { kind, targetId } = target
  const user = useSignedInUser()
  const signInFrom = useSignInFrom()
  const [isOpen, setOpen] = useState(false)
  const joining = useTask(TRY_AGAIN, '没有加入成功')
  const cancelling = useTask(TRY_AGAIN, '没有取消成功')

  const inviteRequired = registration?.inviteRequired ?? false
  const presetCode = inviteRequired ? inviteCode : undefined
  const isOpened = presetCode !== undefined && registration?.state === 'invite_required'
  const bar = registrationBar(isOpened ? { ...registration, state: 'open' } : registration, { now: now(), kind, demo })
  if (!bar) return <ActionBar {...fallback} />

  const joinDemo = (token: string) =>
    joining.run(
      () => joinDemoRace(token, targetId),
      (answer) => {
        onChanged(answer)
        appAlert('已加入', '去「行程」下载路书、查看罚规，到发车点就能出发。', [
          { text: '稍后', style: 'cancel' },
          { text: '去行程', onPress: onOpenTrip },
        ])
      },
    )

  const cancel = (token: string) =>
    cancelling.run(() => (kind === 'race' ? cancelRace : cancelExplore)(token, targetId), onChanged)

  const register = () => (user ? setOpen(true) : signInFrom(page))
  const actions: Record<RegistrationBarModel['action'], () => void> = {
    none: () => {},
    login: () => {
      if (requirePrivacyConsent()) signInFrom(page)
    },
    register,
    invite: register,
    trip: onOpenTrip,
    demo_join: () => void (user && joinDemo(user.accessToken)),
    cancel: () =>
      appAlert('取消报名？', '取消后要重新报名，名额不保留。', [
        { text: '再想想', style: 'cancel' },
        { text: '取消报名', style: 'destructive', onPress: () => void (user && cancel(user.accessToken)) },
      ]),
  }

  function submitted(answer: Registration | null): boolean {
    setOpen(false)
    onChanged(answer)
    const { title, body, mend } = answer?.state === 'joined' ? JOINED : WAITING
    const isOther = mayBeOther(answer)
    appAlert(title, isOther ? `${body}\n组织方收到的可能是之前提交的内容，${mend}。` : body)
    return !isOther
  }

  return (
    <>
      <ActionBar
        title={bar.title}
        body={bar.body ?? undefined}
        onPress={registration?.state === 'joined' ? onShowRoutes : undefined}
        action={
          bar.label === null
            ? undefined
            : {
                label: joining.busy ? '正在加入…' : bar.label,
                disabled: bar.disabled || joining.busy,
                onPress: actions[bar.action],
              }
        }
      />
      {user ? (
        <RegistrationSheet
          {...target}
          visible={isOpen}
          user={user}
          made={registration && isTakingPart(registration) ? registration : null}
          inviteRequired={inviteRequired}
          presetCode={presetCode}
          onClose={() => setOpen(false)}
          onSubmitted={submitted}
        />
      ) : null}
    </>
  )
}
