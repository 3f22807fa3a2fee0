/*
 * Shows the invite code input with its error below; the code itself is held by the caller, so each
 * keystroke goes up and comes back as `code`.
 */
import { StyleSheet, TextInput, View } from 'react-native'
import { ErrorText } from '@/ui/ErrorText'
import { formStyles } from '@/ui/formKit'
import { palette } from '@/ui/theme'
import { cleanInviteInput, INVITE_EXAMPLE, INVITE_INPUT_LENGTH } from '../inviteCode'

interface InviteCodeInputProps {
  code: string
  onChange: (code: string) => void
  /**
   * Null while there is nothing to complain of.
   */
  error: string | null
  /** What was wrong with one code says nothing of the next. */
  clearError: () => void
}

export const InviteCodeInput = ({ code, onChange, error, clearError }: InviteCodeInputProps) => (
  <View style={styles.field}>
    <TextInput
      aria-label="邀请码"
      autoFocus
      autoCapitalize="characters"
      autoCorrect={false}
      value={code}
      maxLength={INVITE_INPUT_LENGTH}
      onChangeText={(text) => {
        // Cleaned before it is stored, so the input and the caller's check for a complete code see
        // the same text.
        onChange(cleanInviteInput(text))
        clearError()
      }}
      placeholder={`例如 ${INVITE_EXAMPLE}`}
      placeholderTextColor={palette.textMuted}
      style={[formStyles.input, styles.input]}
    />
    <ErrorText text={error} />
  </View>
)

/**
 * Set after `formStyles.input` in the list, so these sizes win.
 */
const styles = StyleSheet.create({
  field: { gap: 8 },
  input: { minHeight: 60, fontSize: 24, fontWeight: '800', letterSpacing: 4, textAlign: 'center' },
})
