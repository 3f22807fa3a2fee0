/*
 * Shows the bottom sheet in which a user picks a reason, may add details and reports a message or
 * a group. `ReportSheet` remembers the last confirmation, while `Report` is keyed by the target
 * and works the form through `useForm`. Submitting goes through `run` to `submitReport`; the words
 * that come back travel through `onSent` to the outer component, which hands them down again as
 * `confirmation`. `Report` then shows them in place of the form.
 */
import { useState } from 'react'
import { StyleSheet, Text, TextInput, View } from 'react-native'
import { FormError } from '@/ui/form/FormError'
import { Locked } from '@/ui/form/Locked'
import { useForm } from '@/ui/form/useForm'
import { formStyles } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { PrimaryButton, palette } from '@/ui/screenKit'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { Tappable } from '@/ui/Tappable'
import { submitReport } from './reportApi'
import { REPORT_DETAIL_MAX, type ReportTarget, reportReasons } from './reportRules'

interface ReportSheetProps {
  /**
   * Without a token the form still shows, but `submit` sends nothing.
   */
  accessToken: string | null
  /** Null while the sheet is closed. */
  target: ReportTarget | null
  onClose: () => void
}

/** Each target has a form of its own, so that a late answer can't speak for the next one. */
export function ReportSheet({ target, ...props }: ReportSheetProps) {
  // Serialized, so that target objects made anew with the same fields in the same order count as
  // one target. A closed sheet has the name `null`.
  const name = JSON.stringify(target)
  // Kept here, since the sheet may be closed and opened again while the report is on its way.
  const [sent, setSent] = useState<{ name: string; confirmation: string } | null>(null)
  // Drops the confirmation once another target is shown or the sheet is closed, so that the same
  // target opened later starts with a form. This must come before the early return, or closing
  // would keep it. Setting state while rendering ends here, as `sent` is null in the next pass.
  if (sent && sent.name !== name) setSent(null)
  if (!target) return null
  // `name` is fixed when the form is sent. An answer that comes after a switch to another target
  // carries the old name and is dropped by the check above; one for the same target, closed and
  // opened again meanwhile, matches and is shown.
  const onSent = (confirmation: string) => setSent({ name, confirmation })
  return <Report key={name} {...props} target={target} confirmation={sent?.confirmation} onSent={onSent} />
}

interface ReportProps extends ReportSheetProps {
  /**
   * Narrowed to exclude null, since the form is rendered only with a target.
   */
  target: ReportTarget
  /** The server's words, once it has the report. */
  confirmation?: string
  onSent: (confirmation: string) => void
}

function Report({ accessToken, target, confirmation, onSent, onClose }: ReportProps) {
  // The form's name holds the target, so a form mounted again for the same target still shows a
  // submission that is on its way.
  const { typed, type, busy, error, run } = useForm<{ reason: string; detail: string }>(
    `report ${JSON.stringify(target)}`,
    '提交没有成功，请稍后再试。',
  )
  // At first nothing is typed: `detail` becomes an empty string, and `reason` stays undefined,
  // which keeps the button disabled.
  const { reason, detail = '' } = typed

  function submit() {
    // Also narrows both types, as `submitReport` takes neither null nor undefined.
    if (!accessToken || !reason) return
    void run(() => submitReport(accessToken, target, reason, detail), onSent)
  }

  if (confirmation) {
    return (
      <BottomSheet name="举报" visible onClose={onClose} buttons={<PrimaryButton label="知道了" onPress={onClose} />}>
        <View style={styles.done}>
          <Glyph name="checkmark-circle" size={48} color={palette.success} />
          <Text role="alert" style={styles.confirmation}>
            {confirmation}
          </Text>
        </View>
      </BottomSheet>
    )
  }
  // TypeScript narrows `target` through this constant, so the branches below may read `groupName`
  // or `content`.
  const isGroup = target.type === 'chat_group'
  // Typed details are cut by code points, as spreading a string keeps surrogate pairs whole: of
  // 201 emoji 200 remain, where a cut at 200 UTF-16 units would leave 100.
  return (
    <BottomSheet
      name="举报"
      visible
      onClose={onClose}
      hasTyped={detail !== ''}
      buttons={
        <>
          <FormError text={error} />
          <PrimaryButton label={busy ? '正在提交…' : '提交举报'} disabled={busy || !reason} onPress={submit} />
        </>
      }
    >
      <Text role="heading" style={styles.title}>
        {isGroup ? '举报这个群' : '举报这条消息'}
      </Text>
      <Text numberOfLines={1} style={styles.quote}>
        {isGroup ? target.groupName : `「${target.content}」 · ${target.reportedName}`}
      </Text>
      <Locked isLocked={busy}>
        <View role="radiogroup">
          {reportReasons(target.type).map(({ key, label }) => (
            <Tappable
              key={key}
              role="radio"
              aria-checked={key === reason}
              onPress={() => type({ reason: key })}
              style={styles.reason}
            >
              <Text style={styles.label}>{label}</Text>
              <Glyph
                name={key === reason ? 'radio-button-on' : 'radio-button-off'}
                size={20}
                color={key === reason ? palette.accent : palette.textMuted}
              />
            </Tappable>
          ))}
        </View>
        <TextInput
          aria-label="补充说明"
          placeholder="补充说明（选填）"
          placeholderTextColor={palette.textMuted}
          multiline
          value={detail}
          onChangeText={(text) => type({ detail: [...text].slice(0, REPORT_DETAIL_MAX).join('') })}
          style={[formStyles.input, styles.input]}
        />
      </Locked>
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  title: { fontSize: 18, lineHeight: 25, fontWeight: '800', color: palette.text },
  quote: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
  reason: {
    minHeight: 46,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.border,
  },
  label: { flex: 1, fontSize: 15, lineHeight: 21, color: palette.text },
  input: {
    minHeight: 76,
    marginTop: 6,
    padding: 12,
    borderRadius: 14,
    fontSize: 15,
    lineHeight: 21,
    textAlignVertical: 'top',
  },
  done: { alignItems: 'center', gap: 12, paddingVertical: 20 },
  confirmation: { fontSize: 16, lineHeight: 24, textAlign: 'center', color: palette.text },
})
