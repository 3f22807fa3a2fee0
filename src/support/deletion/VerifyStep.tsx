/*
 * Takes the proof for the deletion, a login password or a texted code, and submits it. Both kinds
 * share one field and one input state; byPassword picks the field's settings, the note above it
 * and whether a code can be requested. Sending, submitting and the notice come from
 * useDeletionRequest.
 */
import { StyleSheet, Text, TextInput, View } from 'react-native'
import { SendCodeButton } from '@/accounts/signIn/SendCodeButton'
import { formStyles } from '@/ui/formKit'
import { listStyles } from '@/ui/settingsKit'
import { palette } from '@/ui/theme'
import type { DeletionStatus } from './accountDeletion'
import { DangerButton } from './DangerButton'
import type { DeletionRequest } from './useDeletionRequest'

/**
 * Spread into the TextInput as it is; as const keeps the literal types which those props demand.
 * The placeholder is also the field's accessible name.
 */
const PASSWORD_INPUT = {
  placeholder: '登录密码',
  secureTextEntry: true,
  autoCapitalize: 'none',
  autoComplete: 'current-password',
  maxLength: 64,
} as const

const CODE_INPUT = {
  placeholder: '6 位验证码',
  keyboardType: 'number-pad',
  autoComplete: 'one-time-code',
  maxLength: 6,
} as const

export function VerifyStep({
  deletionStatus,
  byPassword,
  input,
  setInput,
  resendCountdown,
  busy,
  notice,
  sendCode,
  submit,
}: DeletionRequest & { deletionStatus: DeletionStatus }) {
  const kind = byPassword ? PASSWORD_INPUT : CODE_INPUT
  // The trim only decides whether something was typed: three spaces leave the button disabled. The
  // input itself is passed on untouched, and submit treats password and code differently.
  return (
    <>
      <Text style={listStyles.note}>
        {byPassword
          ? '这个账号没有绑定手机号，请输入登录密码确认。'
          : `验证码会发送到 ${deletionStatus.phoneMasked ?? '你的手机'}`}
      </Text>
      <View style={styles.line}>
        <TextInput
          {...kind}
          aria-label={kind.placeholder}
          placeholderTextColor={palette.textMuted}
          value={input}
          onChangeText={setInput}
          style={[formStyles.input, styles.input]}
        />
        {byPassword ? null : <SendCodeButton countdown={resendCountdown} disabled={busy} onPress={sendCode} />}
      </View>
      {notice ? (
        <Text role="status" style={listStyles.note}>
          {notice}
        </Text>
      ) : null}
      <DangerButton label={busy ? '提交中…' : '确认注销'} disabled={busy || input.trim() === ''} onPress={submit} />
    </>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: 10 },
  input: { flex: 1, minWidth: 0 },
})
