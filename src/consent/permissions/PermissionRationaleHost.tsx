/*
 * Shows the question held in the permission prompt store and hands the user's answer back through
 * it. The mode picks the form: a card that points to the system settings, or a sheet that explains
 * what a permission is for. The texts come from `PERMISSION_COPY` by the kind of permission.
 * Nothing here asks the system for a permission.
 */
import { StyleSheet, Text } from 'react-native'
import { openAppSettings } from '@/platform/otherApps/links'
import { Glyph } from '@/ui/Glyph'
import { PillButton } from '@/ui/PillButton'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { Card, CardChoice, CardModal } from '@/ui/sheets/CardModal'
import { palette } from '@/ui/theme'
import { PERMISSION_COPY } from './permissionCopy'
import { usePermissionPrompt } from './permissionPrompt'

/** Shows the open permission prompt over whatever screen asked. */
export function PermissionRationaleHost() {
  const { pending, answer } = usePermissionPrompt()
  if (!pending) return null
  const { name, icon, title, body, note, denied } = PERMISSION_COPY[pending.kind]
  // Closing by the back key or the sheet's own close counts as a no, so whoever asked still gets
  // an answer.
  const decline = () => answer(false)

  if (pending.mode === 'settings') {
    // Going to the settings answers false as well, since nothing has been granted yet. The answer
    // comes first and doesn't depend on whether the page opens; a failure to open it is ignored.
    const openSettings = () => {
      decline()
      openAppSettings().catch(() => {})
    }
    return (
      <CardModal name={`${name}权限已关闭`} visible onBack={decline}>
        <Card
          title={`${name}权限已关闭`}
          buttons={
            <CardChoice no={{ label: '取消', onPress: decline }} yes={{ label: '去设置', onPress: openSettings }} />
          }
        >
          <Text style={styles.body}>{denied}</Text>
        </Card>
      </CardModal>
    )
  }

  // A yes means only that the user is willing; the system's own question is left to the caller.
  return (
    <BottomSheet
      name={title}
      visible
      onClose={decline}
      buttons={
        <>
          <PillButton label="好的，去授权" onPress={() => answer(true)} />
          <PillButton label="暂不" kind="quiet" onPress={decline} />
        </>
      }
    >
      <Glyph name={icon} size={28} color={palette.accent} />
      <Text style={styles.title} accessibilityRole="header">
        {title}
      </Text>
      <Text style={styles.body}>{body}</Text>
      {note ? <Text style={styles.note}>{note}</Text> : null}
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  title: { color: palette.text, fontSize: 20, lineHeight: 28, fontWeight: '800' },
  body: { color: palette.textSoft, fontSize: 15, lineHeight: 24 },
  note: { color: palette.textMuted, fontSize: 13, lineHeight: 20 },
})
