/*
 * Draws the choices for a submission, the terms and the submit button. It keeps no state: values
 * come in through `form`, each edit goes out through onChange as the one field that changed, and
 * the parent hands back the merged form. While busy, the lock covers the two cards, and the button
 * outside it is disabled separately.
 */
import { Text } from 'react-native'
import { FormError } from '@/ui/form/FormError'
import { Locked } from '@/ui/form/Locked'
import { Checkbox, Field, FormCard, formStyles } from '@/ui/formKit'
import { SwitchLine } from '@/ui/SwitchRow'
import { PrimaryButton } from '@/ui/screenKit'
import type { SiteSubmissionForm, SiteSubmissionState } from './siteSubmission'

interface SubmissionFormProps {
  form: SiteSubmissionForm
  /**
   * Just what is displayed; which version was agreed to is tracked by the parent.
   */
  terms: Pick<SiteSubmissionState, 'anonymousName' | 'licenseLines'>
  error: string | null
  busy: boolean
  /** The story was submitted before. */
  isAgain: boolean
  /**
   * Fields left out of `changes` must keep their values.
   */
  onChange: (changes: Partial<SiteSubmissionForm>) => void
  onSubmit: () => void
}

/**
 * The upper bound of validatePenName. Its lower bound of 2 isn't enforced while typing, only on
 * submission.
 */
const PEN_NAME_MAX = 16

/**
 * Turning off the event name shows the score card as off and disables its switch, but
 * includeScoreCard itself isn't changed: if it was true, it is on again once the event name
 * returns. buildSubmissionPayload joins the two in the same way, so the switch shows what will be
 * sent. A pen name likewise survives while the writer is anonymous.
 */
export function SubmissionForm({ form, terms, error, busy, isAgain, onChange, onSubmit }: SubmissionFormProps) {
  const label = isAgain ? '重新投稿' : '提交投稿'
  return (
    <>
      <Locked isLocked={busy}>
        <FormCard title="官网上显示什么">
          <SwitchLine
            label="匿名"
            detail={`署名显示为「${terms.anonymousName}」`}
            value={form.anonymous}
            onChange={(anonymous) => onChange({ anonymous })}
          />
          {form.anonymous ? null : (
            <Field
              label="署名"
              value={form.penName}
              maxLength={PEN_NAME_MAX}
              onChange={(penName) => onChange({ penName })}
              placeholder="想让大家怎么称呼你，如：山路老张"
              example="2～16 个字。官网只显示这个署名，不显示你的姓名、手机号和车号。"
            />
          )}
          <SwitchLine
            label="显示活动名称"
            detail="关掉后不显示活动名，也不附成绩卡（成绩卡上印着活动名）"
            value={form.showEventName}
            onChange={(showEventName) => onChange({ showEventName })}
          />
          <SwitchLine
            label="附上成绩卡"
            detail="成绩卡不带车号和姓名"
            disabled={!form.showEventName}
            value={form.showEventName && form.includeScoreCard}
            onChange={(includeScoreCard) => onChange({ includeScoreCard })}
          />
        </FormCard>
        <FormCard title="投稿说明">
          {terms.licenseLines.map((line) => (
            <Text key={line} style={formStyles.body}>
              · {line}
            </Text>
          ))}
          <Text style={formStyles.muted}>投稿后由Ranvik审核，一般 2 个工作日内有结果；通过后才会出现在官网。</Text>
          <Checkbox
            label="我已阅读并同意以上说明"
            checked={form.consent}
            onToggle={() => onChange({ consent: !form.consent })}
          />
        </FormCard>
      </Locked>
      <FormError text={error} />
      <PrimaryButton
        label={busy ? '正在提交…（要处理照片，稍等）' : label}
        icon="paper-plane-outline"
        disabled={busy}
        onPress={onSubmit}
      />
    </>
  )
}
