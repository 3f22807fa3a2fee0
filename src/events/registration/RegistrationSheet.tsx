import { type RefObject, useEffect, useRef, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { Making } from '@/server/confirmed'
import type { SignedInUser } from '@/session/authSession'
import { FormError } from '@/ui/form/FormError'
import { Locked } from '@/ui/form/Locked'
import { useForm } from '@/ui/form/useForm'
import { useHeard } from '@/ui/form/useHeard'
import { Checkbox, formStyles } from '@/ui/formKit'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { PrimaryButton, palette } from '@/ui/screenKit'
import { FormSheet, FormSheetModal } from '@/ui/sheets/FormSheet'
import { ExploreFields } from './form/ExploreFields'
import { FormInput } from './form/FormInput'
import { InviteCodeInput } from './form/InviteCodeInput'
import { RaceFields } from './form/RaceFields'
import { type KeptChoices, type RegistrationForm, useRegistrationForm } from './form/useRegistrationForm'
import { isInviteCode } from './inviteCode'
import type { Registration, RegistrationKind } from './registration'
import { RegistrationError } from './registrationRequest'

export interface RegistrationTarget {
  kind: RegistrationKind
  targetId: string
  title: string
  subtitle: string | null
  /** The names of a race's groups. */
  groups?: readonly string[]
  /** An activity to which everybody comes in their own car. */
  selfDrive?: boolean
}

interface RegistrationSheetProps extends RegistrationTarget {
  visible: boolean
  user: SignedInUser
  /** The user's registration, as far as the page has heard of one. */
  made: Registration | null
  inviteRequired: boolean
  presetCode?: string
  onClose: () => void
  /** False where what was typed hasn't arrived. */
  onSubmitted: (registration: Registration | null) => boolean
}

/** The registration form, behind an invite code where one is needed. */
export function RegistrationSheet({ visible, made, ...props }: RegistrationSheetProps) {
  const place = `registration ${props.kind} ${props.targetId}`
  const sheet = useForm<KeptChoices>(place, '报名没有成功，请稍后重试。', {
    title: '报名没有成功',
    isSeen: visible,
  })
  // What was typed is still there when the sheet is closed, and so is what it says of the registration.
  const said = useRef<Said>({ typed: null, making: { what: place, content: null } })
  useHeard(sheet, () => said.current.making, made, props.onSubmitted, props.onClose)
  return (
    <FormSheetModal name="报名" visible={visible} onClose={props.onClose}>
      <Content key={`${props.user.userId} ${props.targetId}`} {...props} sheet={sheet} said={said} />
    </FormSheetModal>
  )
}

const NO_GROUPS: readonly string[] = []

/** The server's answers to a wrong invite code, and to too many of them. */
const CODE_REFUSED = [403, 429]

/** What would be sent now, and what was typed for it. */
interface Said {
  typed: Partial<KeptChoices> | null
  making: Making
}

interface ContentProps extends Omit<RegistrationSheetProps, 'visible' | 'made'> {
  sheet: ReturnType<typeof useForm<KeptChoices>>
  said: RefObject<Said>
}

function Content({ inviteRequired, presetCode = '', title, subtitle, onClose, onSubmitted, ...props }: ContentProps) {
  const { groups = NO_GROUPS, selfDrive = false, sheet, said } = props
  const { typed, type, busy, error, run, fail, clearError } = sheet
  const [asksForCode, setAsksForCode] = useState(inviteRequired && !presetCode)
  const [code, setCode] = useState(presetCode)
  const form = useRegistrationForm({ ...props, groups, typed, keep: type })

  useEffect(() => {
    // Opened again without network, the form says less than before, until something is typed.
    if (form.isWhole || said.current.typed !== typed) said.current = { typed, making: form.making }
  })

  async function send() {
    try {
      return await form.send(inviteRequired ? code.trim() : undefined)
    } catch (failure) {
      const isAboutCode = failure instanceof RegistrationError && CODE_REFUSED.includes(failure.status)
      if (inviteRequired && isAboutCode) setAsksForCode(true)
      // A refusal may come from a question that is new.
      else void form.lookForChanges().catch(() => {})
      throw failure
    }
  }

  function submit() {
    const lack = form.problem()
    if (lack) fail(lack)
    else void run(send, onSubmitted)
  }

  function nextAfterCode() {
    setAsksForCode(false)
    clearError()
  }

  if (asksForCode) {
    return (
      <FormSheet title="输入邀请码" subtitle="向组织方要 6 位邀请码" onClose={onClose}>
        <InviteCodeInput code={code} onChange={setCode} error={error} clearError={clearError} />
        <PrimaryButton label="下一步" disabled={!isInviteCode(code)} onPress={nextAfterCode} />
      </FormSheet>
    )
  }
  return (
    <FormSheet title={`报名 · ${title}`} subtitle={subtitle ?? '带 * 的必填 · 信息只给组织方看'} onClose={onClose}>
      {form.missing ? (
        <NotLoaded title="报名表没有加载出来" {...form.missing} />
      ) : (
        <>
          <Locked isLocked={busy} gap={14}>
            <Person kind={props.kind} {...form} />
            {props.kind === 'race' ? (
              <RaceFields groups={groups} {...form} />
            ) : (
              <ExploreFields selfDrive={selfDrive} {...form} />
            )}
            <Checkbox
              label="更新到「我的 → 报名资料」，下次自动带入"
              checked={form.kept.saveProfile}
              onToggle={() => form.keep({ saveProfile: !form.kept.saveProfile })}
            />
            {props.kind === 'race' ? <OrganiserTerms {...form} /> : null}
          </Locked>
          <View style={styles.error}>
            <FormError text={error} />
          </View>
          <PrimaryButton label={busy ? '提交中…' : '提交报名'} disabled={busy} onPress={submit} />
        </>
      )}
    </FormSheet>
  )
}

/** The phone number can only be changed for an activity: a race knows its drivers by the number of their account. */
function Person({ kind, values, profile, type }: RegistrationForm & { kind: RegistrationKind }) {
  const isOpen = kind === 'explore' && !profile.phone
  return (
    <>
      <FormInput label="姓名" required value={values.realName} saved={profile.realName} onChange={type('realName')} />
      {isOpen || values.phone ? (
        <FormInput
          label="手机号"
          required
          isPhone
          tag="账号"
          value={values.phone}
          saved={profile.phone}
          onChange={isOpen ? type('phone') : undefined}
        />
      ) : null}
    </>
  )
}

function OrganiserTerms({ form, waiverAgreed, toggleWaiver }: RegistrationForm) {
  const [isUnfolded, setUnfolded] = useState(false)
  const organiser = form.organizerName ? `主办方「${form.organizerName}」` : '这场活动的组织方'
  return (
    <>
      <Text style={formStyles.muted}>
        你的报名信息会提供给{organiser}，只用于这场活动（审核、分组、保险、联系你）。
      </Text>
      {form.waiver.text ? (
        <>
          <Checkbox
            checked={waiverAgreed}
            onToggle={toggleWaiver}
            label={
              <Text>
                已阅读并同意
                <Text role="link" style={styles.link} onPress={() => setUnfolded(!isUnfolded)}>
                  《参与须知与免责声明》
                </Text>
              </Text>
            }
          />
          {isUnfolded ? <Text style={styles.waiver}>{form.waiver.text}</Text> : null}
        </>
      ) : null}
    </>
  )
}

const styles = StyleSheet.create({
  /** The error has its room from the start, so that the button stays where it is. */
  error: { gap: 8, minHeight: 19 },
  link: { color: palette.accentText },
  waiver: {
    padding: 12,
    borderRadius: 10,
    backgroundColor: palette.surfaceRaised,
    fontSize: 12.5,
    lineHeight: 20,
    color: palette.textSoft,
  },
})
