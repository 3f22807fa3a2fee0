import { useEffect, useRef, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { errorText } from '@/server/apiRequest'
import type { SignedInUser } from '@/session/authSession'
import { appAlert } from '@/ui/dialogs/dialogs'
import { ErrorText } from '@/ui/ErrorText'
import { Checkbox, formStyles } from '@/ui/formKit'
import { LoadFailed } from '@/ui/loading/LoadFailed'
import { Loading } from '@/ui/loading/Loading'
import { PrimaryButton, palette } from '@/ui/screenKit'
import { FormSheet, FormSheetModal } from '@/ui/sheets/FormSheet'
import { useTask } from '@/ui/useTask'
import { ExploreFields } from './form/ExploreFields'
import { FormInput } from './form/FormInput'
import { InviteCodeInput } from './form/InviteCodeInput'
import { RaceFields } from './form/RaceFields'
import { FIRST_CHOICES, type KeptChoices, type RegistrationForm, useRegistrationForm } from './form/useRegistrationForm'
import { isInviteCode } from './inviteCode'
import type { Registration } from './registration'
import type { RegistrationKind } from './registrationBar'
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
  inviteRequired: boolean
  presetCode?: string
  onClose: () => void
  onSubmitted: (registration: Registration | null) => void
}

/** The registration form, behind an invite code where one is needed. It begins anew each time it opens. */
export function RegistrationSheet({ visible, ...props }: RegistrationSheetProps) {
  const [kept, setKept] = useState(FIRST_CHOICES)
  const keep = (choices: Partial<KeptChoices>) => setKept((before) => ({ ...before, ...choices }))
  return (
    <FormSheetModal name="报名" visible={visible} onClose={props.onClose}>
      <Opening key={`${props.user.userId} ${props.targetId}`} {...props} kept={kept} keep={keep} />
    </FormSheetModal>
  )
}

const NO_GROUPS: readonly string[] = []

/** A wrong code is refused; too many of them are refused for a while. */
const CODE_REFUSED = [403, 429]
/** What was filled in no longer fits what is asked. */
const FORM_CHANGED = 412

const FAILED = '报名没有成功，请稍后重试。'

interface OpeningProps extends Omit<RegistrationSheetProps, 'visible'> {
  kept: KeptChoices
  keep: (choices: Partial<KeptChoices>) => void
}

function Opening({ inviteRequired, presetCode = '', title, subtitle, onClose, onSubmitted, ...props }: OpeningProps) {
  const { groups = NO_GROUPS, selfDrive = false } = props
  const [asksForCode, setAsksForCode] = useState(inviteRequired && !presetCode)
  const [code, setCode] = useState(presetCode)
  const [codeError, setCodeError] = useState<string | null>(null)
  const [problem, setProblem] = useState<string | null>(null)
  const { busy, error, run, clearError } = useTask(FAILED)
  const form = useRegistrationForm({ ...props, groups })
  const isOpen = useRef(false)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])

  async function send() {
    try {
      const change = await form.lookForChanges()
      if (change) throw new RegistrationError(change, FORM_CHANGED)
      return await form.send(inviteRequired ? code.trim() : undefined)
    } catch (failure) {
      if (!isOpen.current) {
        // Who has closed the sheet meanwhile takes themselves for registered.
        appAlert('报名没有成功', errorText(failure, FAILED))
      } else if (inviteRequired && failure instanceof RegistrationError && CODE_REFUSED.includes(failure.status)) {
        setCodeError(failure.message)
        setAsksForCode(true)
      } else {
        // A refusal may come from a question that is new.
        void form.lookForChanges().catch(() => {})
      }
      throw failure
    }
  }

  function submit() {
    const lack = form.problem()
    setProblem(lack)
    clearError()
    if (!lack) void run(send, onSubmitted)
  }

  function nextAfterCode() {
    setAsksForCode(false)
    clearError()
  }

  if (asksForCode) {
    return (
      <FormSheet title="输入邀请码" subtitle="向组织方要 6 位邀请码" onClose={onClose}>
        <InviteCodeInput
          code={code}
          error={codeError}
          onChange={(next) => {
            setCode(next)
            setCodeError(null)
          }}
        />
        <PrimaryButton label="下一步" disabled={!isInviteCode(code)} onPress={nextAfterCode} />
      </FormSheet>
    )
  }
  return (
    <FormSheet title={`报名 · ${title}`} subtitle={subtitle ?? '带 * 的必填 · 信息只给组织方看'} onClose={onClose}>
      {form.isLoading ? (
        <Loading />
      ) : form.missingForm ? (
        <LoadFailed title="报名表没有加载出来" {...form.missingForm} />
      ) : (
        <>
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
          <View style={styles.error}>
            <ErrorText text={problem ?? error} />
          </View>
          <PrimaryButton label={busy ? '提交中…' : '提交报名'} disabled={busy} onPress={submit} />
        </>
      )}
    </FormSheet>
  )
}

/** A race knows its drivers by the number of their account. */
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
  /** Has its room from the start, so that the button stays where it is. */
  error: { minHeight: 19 },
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
