/*
 * Draws the inputs for the two ways of signing in: phone with code, or account with password.
 * Values and setters come from the sign-in hook's result, so what was typed is not held here; only
 * whether the password is visible is local state. Both sets share one field component, whose
 * defaults a caller can override because its props are spread last, while `style` is merged.
 * Submitting from the keyboard in the code or password field calls the same `signIn` as the form's
 * button.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, TextInput, type TextInputProps, View } from 'react-native'
import { formStyles } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/theme'
import { SendCodeButton } from './SendCodeButton'
import type { SignIn } from './useSignIn'

/** The placeholder is the field's only name, so it is read out as well. */
const SignInField = ({ style, ...props }: TextInputProps & { placeholder: string }) => (
  <TextInput
    aria-label={props.placeholder}
    placeholderTextColor={palette.textMuted}
    autoCapitalize="none"
    autoCorrect={false}
    style={[formStyles.input, style]}
    {...props}
  />
)

/**
 * Takes only the three members it uses, so it can be rendered without the rest of the sign-in
 * state. The send button is governed by `sms` alone: `resendCountdown` and `sending` block it, and
 * the phone number is not checked here.
 */
export function SmsFields({ sms, sendCode, signIn }: Pick<SignIn, 'sms' | 'sendCode' | 'signIn'>) {
  return (
    <>
      <SignInField
        placeholder="手机号"
        value={sms.phone}
        onChangeText={sms.setPhone}
        keyboardType="phone-pad"
        autoComplete="tel"
        maxLength={20}
      />
      <View style={styles.codeLine}>
        <SignInField
          placeholder="验证码"
          value={sms.code}
          onChangeText={sms.setCode}
          keyboardType="number-pad"
          autoComplete="one-time-code"
          maxLength={6}
          onSubmitEditing={signIn}
          style={styles.code}
        />
        <SendCodeButton countdown={sms.resendCountdown} sending={sms.sending} onPress={sendCode} />
      </View>
    </>
  )
}

/**
 * The `username` and `current-password` hints let a password manager fill both fields together.
 */
export function PasswordFields({ identity, setIdentity, password, setPassword, signIn }: SignIn) {
  // Starts hidden, and is hidden again whenever these fields are unmounted, for instance after a
  // switch to the code and back.
  const [shown, setShown] = useState(false)
  return (
    <>
      <SignInField placeholder="邮箱或手机号" value={identity} onChangeText={setIdentity} autoComplete="username" />
      <View>
        <SignInField
          placeholder="密码"
          value={password}
          onChangeText={setPassword}
          secureTextEntry={!shown}
          autoComplete="current-password"
          onSubmitEditing={signIn}
          style={styles.password}
        />
        <Pressable
          role="button"
          aria-label={shown ? '隐藏密码' : '显示密码'}
          onPress={() => setShown(!shown)}
          style={styles.eye}
        >
          <Glyph name={shown ? 'eye-off-outline' : 'eye-outline'} size={20} color={palette.textMuted} />
        </Pressable>
      </View>
    </>
  )
}

/**
 * The 44 of right padding on `password` equals the width of `eye`, which lies over the input, so
 * long passwords don't run beneath the button; change both together. `minWidth: 0` lets the code
 * field shrink beside the send button on narrow screens.
 */
const styles = StyleSheet.create({
  codeLine: { flexDirection: 'row', gap: 10 },
  code: { flex: 1, minWidth: 0 },
  password: { paddingRight: 44 },
  eye: { position: 'absolute', right: 0, top: 0, bottom: 0, width: 44, alignItems: 'center', justifyContent: 'center' },
})
