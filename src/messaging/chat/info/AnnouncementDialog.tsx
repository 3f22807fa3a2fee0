/*
 * Draws the modal in which a group's announcement is typed and saved. It holds no state: the text
 * comes in as `draft`, each change goes out through `onChange`, and the caller decides when the
 * dialog appears and goes. The counter shows the length of the draft as typed but warns by its
 * trimmed length, so with a `max` of 300, a text of 300 characters and two spaces behind it reads
 * 302 without a warning.
 */
import { KeyboardAvoidingView, StyleSheet, Text, TextInput } from 'react-native'
import { FormError } from '@/ui/form/FormError'
import { Locked } from '@/ui/form/Locked'
import { formStyles } from '@/ui/formKit'
import { PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { Card, CardButtons, CardModal } from '@/ui/sheets/CardModal'
import { characterCount } from '@/ui/texts/counts'

interface AnnouncementDialogProps {
  /**
   * May be empty: saving it like that clears the announcement.
   */
  draft: string
  onChange: (text: string) => void
  max: number
  error: string | null
  saving: boolean
  /**
   * The button isn't disabled during a save, so this can come again while `saving` is true;
   * `manage` in useGroupManagement drops the second call.
   */
  onSave: () => void
  onCancel: () => void
}

/** Stays open, with what was typed, until the server has the announcement. */
export const AnnouncementDialog = ({
  draft,
  onChange,
  max,
  error,
  saving,
  onSave,
  onCancel,
}: AnnouncementDialogProps) => (
  <CardModal name="群公告" visible onBack={onCancel}>
    <KeyboardAvoidingView behavior="padding" style={styles.area}>
      <Card
        title="群公告"
        buttons={
          <CardButtons>
            <SecondaryButton label="取消" onPress={onCancel} />
            <PrimaryButton label={saving ? '正在保存…' : '保存'} onPress={onSave} />
          </CardButtons>
        }
      >
        <Locked isLocked={saving}>
          <TextInput
            aria-label="群公告"
            autoFocus
            multiline
            value={draft}
            onChangeText={onChange}
            placeholder="例如：SS3 发车改到 14:20，请提前 30 分钟到"
            placeholderTextColor={palette.textMuted}
            style={[formStyles.input, styles.input]}
          />
        </Locked>
        <Text style={[styles.counter, characterCount(draft.trim()) > max && styles.tooLong]}>
          {`${characterCount(draft)} / ${max} · 留空保存就是清空公告`}
        </Text>
        <FormError text={error} />
      </Card>
    </KeyboardAvoidingView>
  </CardModal>
)

const styles = StyleSheet.create({
  area: { flex: 1, width: '100%', alignItems: 'center', justifyContent: 'center' },
  input: { minHeight: 96, padding: 12, borderRadius: 14, lineHeight: 23, textAlignVertical: 'top' },
  counter: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  tooLong: { fontWeight: '700', color: palette.warningText },
})
