/*
 * Leads a signed-in user through the request to delete the account: explanation, proof,
 * confirmation. The state of all steps sits in one useDeletionRequest call and is handed on whole
 * to the step shown, so a ticked box or typed text isn't lost when the step changes. Once the
 * request is submitted, the only button on the page signs the user out.
 */
import { StyleSheet, Text, View } from 'react-native'
import { ErrorText } from '@/ui/ErrorText'
import { Glyph } from '@/ui/Glyph'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { openTab } from '@/ui/screen/openTab'
import { LoginRequiredNotice, PrimaryButton, palette } from '@/ui/screenKit'
import { SettingsPage } from '@/ui/settingsKit'
import { signOut } from '../signingOut/signOut'
import { type DeletionStatus, formatDueDate } from './accountDeletion'
import { ExplainStep } from './ExplainStep'
import { useDeletionRequest } from './useDeletionRequest'
import { VerifyStep } from './VerifyStep'

export function AccountDeleteScreen() {
  const request = useDeletionRequest()
  const { step, deletionStatus, loaded, error } = request

  // Checked before isSignedIn, because leaving this step signs the user out. The other way round,
  // the login notice could replace the confirmation while the page is still mounted.
  if (step === 'done') {
    return (
      <SettingsPage back="设置" title="注销申请已提交">
        <Submitted deletionStatus={deletionStatus} />
      </SettingsPage>
    )
  }
  // The status decides between a step and NotLoaded, so both steps can rely on having one. The
  // error stands below whichever is shown.
  return (
    <SettingsPage back="设置" title={step === 'explain' ? '注销账号' : request.byPassword ? '确认密码' : '短信验证'}>
      {!request.isSignedIn ? (
        <LoginRequiredNotice showAction body="登录后才能注销账号。" />
      ) : deletionStatus ? (
        step === 'explain' ? (
          <ExplainStep {...request} deletionStatus={deletionStatus} />
        ) : (
          <VerifyStep {...request} deletionStatus={deletionStatus} />
        )
      ) : (
        <NotLoaded {...loaded} />
      )}
      <ErrorText text={error} />
    </SettingsPage>
  )
}

/**
 * Without a status the text falls back to 7 days, the same number normalizeDeletionStatus uses.
 */
function Submitted({ deletionStatus }: { deletionStatus: DeletionStatus | null }) {
  async function leave() {
    // A user who stays signed in stays on this page: no other one tells that the account will be deleted.
    if (await signOut()) openTab('discover')
  }
  return (
    <View style={styles.done}>
      <Glyph name="hourglass-outline" size={40} color={palette.accent} />
      <Text style={styles.doneText}>
        {`${deletionStatus?.coolingDays ?? 7} 天冷静期后（${formatDueDate(deletionStatus?.dueAt)}）正式注销。在这之前重新登录，可以撤销注销。`}
      </Text>
      <View style={styles.doneButton}>
        <PrimaryButton label="知道了" onPress={leave} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  done: { alignItems: 'center', gap: 16, paddingVertical: 24 },
  doneText: { textAlign: 'center', fontSize: 15, lineHeight: 24, color: palette.textSoft },
  doneButton: { alignSelf: 'stretch' },
})
