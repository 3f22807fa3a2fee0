/*
 * Lays out the sign-in panel: tabs, fields, messages, the continue button and the agreement. What
 * was entered and chosen arrives as props in the shape of the sign-in hook's result, while the
 * submitting flag and the last login error come from the auth store. Actions go back through the
 * functions in those props. While the sign-in waits for the terms, the agreement row is
 * highlighted and the sheet is open, and agreeing there continues.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { AgreementRow, AgreementSheet } from '@/consent/Agreement'
import { useAuthStore } from '@/session/authStore'
import { ErrorText } from '@/ui/ErrorText'
import { Panel, PrimaryButton, palette } from '@/ui/screenKit'
import { PasswordFields, SmsFields } from './SignInFields'
import type { SignIn } from './useSignIn'

/**
 * `as const` keeps the keys as literal types, so `chooseTab` and the comparison with `tab` are
 * checked against the exact names.
 */
const TABS = [
  { key: 'login', label: '登录' },
  { key: 'register', label: '注册' },
] as const

/**
 * The heading looks at `tab` first, but the fields follow `method` alone. On the register tab
 * `method` therefore has to be 'sms' for the two to agree, and the button that switches the method
 * is shown only on the login tab.
 */
export function SignInForm(signIn: SignIn) {
  const { tab, method, sms } = signIn
  const isSubmitting = useAuthStore((state) => state.isSubmitting)
  // Shown for either method, next to the code's own error, so on the SMS form both messages can
  // appear at once.
  const lastError = useAuthStore((state) => state.lastError)
  // Also gates `sms.error` and `sms.notice`, so messages about a code don't linger over the
  // password fields.
  const bySms = method === 'sms'

  return (
    <Panel>
      <View role="tablist" style={styles.tabs}>
        {TABS.map(({ key, label }) => (
          <Pressable
            key={key}
            role="tab"
            aria-selected={tab === key}
            onPress={() => signIn.chooseTab(key)}
            style={[styles.tab, tab === key && styles.activeTab]}
          >
            <Text style={[styles.tabLabel, tab === key && styles.activeTabLabel]}>{label}</Text>
          </Pressable>
        ))}
      </View>

      <Text role="heading" style={styles.title}>
        {tab === 'register' ? '手机号注册' : bySms ? '验证码登录' : '账号登录'}
      </Text>
      {bySms ? <SmsFields {...signIn} /> : <PasswordFields {...signIn} />}

      <ErrorText text={bySms ? sms.error : null} />
      <ErrorText text={lastError} />
      {bySms && sms.notice ? (
        <Text role="status" style={styles.notice}>
          {sms.notice}
        </Text>
      ) : null}

      <PrimaryButton
        label={isSubmitting ? '登录中…' : '继续'}
        icon="arrow-forward-outline"
        size="compact"
        disabled={isSubmitting}
        onPress={signIn.signIn}
      />
      {tab === 'login' ? (
        <Pressable role="button" onPress={signIn.switchLoginMethod} style={styles.switch}>
          <Text style={styles.switchLabel}>{bySms ? '改用密码登录' : '忘记密码？用手机验证码登录'}</Text>
        </Pressable>
      ) : null}

      <AgreementRow checked={signIn.agreed} onToggle={signIn.toggleAgreed} highlight={signIn.isWaitingForTerms} />
      <AgreementSheet
        visible={signIn.isWaitingForTerms}
        onAgree={signIn.agreeAndContinue}
        onClose={signIn.dismissTerms}
      />
    </Panel>
  )
}

/**
 * Each tab always has a bottom border, transparent until active, so selecting one only changes a
 * colour and doesn't shift the layout by two points.
 */
const styles = StyleSheet.create({
  tabs: { flexDirection: 'row', gap: 12 },
  tab: {
    minWidth: 44,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderBottomWidth: 2,
    borderBottomColor: 'transparent',
  },
  activeTab: { borderBottomColor: palette.accent },
  tabLabel: { fontSize: 16, fontWeight: '700', color: palette.textMuted },
  activeTabLabel: { color: palette.text },
  title: { fontSize: 18, lineHeight: 26, fontWeight: '800', color: palette.text },
  notice: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
  switch: { alignSelf: 'center', minHeight: 44, justifyContent: 'center' },
  switchLabel: { fontSize: 13, fontWeight: '600', color: palette.accentText },
})
