import { useRouter } from 'expo-router'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import { closeReaderIfOpen } from '@/consent/PolicyLink'
import { PolicyReaderInline } from '@/consent/policies/PolicyReader'
import { requirePrivacyConsent } from '@/consent/privacyStore'
import { useSignedInUser } from '@/session/signedInUser'
import { ErrorText } from '@/ui/ErrorText'
import { formStyles } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { Segments } from '@/ui/Segments'
import { useOpenTab } from '@/ui/screen/openTab'
import { PrimaryButton } from '@/ui/screenKit'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { palette } from '@/ui/theme'
import { submitFeedback, submitLead } from '../contactApi'
import { type ContactTab, feedbackError, leadError } from '../contactForms'
import { useContactStore, useUnreadReplies } from '../contactStore'
import { thisDevice } from '../deviceInfo'
import { FeedbackFields } from './FeedbackFields'
import { LeadFields } from './LeadFields'
import { SentView } from './SentView'
import { preparedScreenshots } from './screenshots'
import { useContactForms } from './useContactForms'

const TABS: { key: ContactTab; label: string }[] = [
  { key: 'lead', label: '合作咨询' },
  { key: 'feedback', label: '反馈问题' },
]

/** The track that is being recorded, if it is this user's: a fault is found faster with it. */
function recordedTrack(userId: string) {
  const { activeUserId, activeEventId, trackId } = useIngestionStore.getState()
  return activeUserId === userId ? { eventId: activeEventId, trackId } : { eventId: null, trackId: null }
}

/** Every way to the operator: one sheet over whatever screen asked for it. */
export function ContactSheet() {
  const { request, lead, feedback, close, closeUntilSignIn, showTab, type, showError, send } = useContactStore()
  const router = useRouter()
  const openTab = useOpenTab()
  const user = useSignedInUser()
  const { prefill, leadForm, feedbackForm } = useContactForms()
  const tab = request?.tab ?? 'lead'
  const { isSending, isDone, error } = tab === 'lead' ? lead : feedback

  function submit() {
    if (isSending || !request) return
    // The question would stand behind the sheet; what was written stays.
    if (!requirePrivacyConsent()) return close()
    const { source } = request
    const problem = tab === 'lead' ? leadError(leadForm) : feedbackError(feedbackForm)
    if (problem) return showError(tab, problem)
    if (tab === 'lead') return void send('lead', () => submitLead(user?.accessToken ?? null, leadForm, source))
    if (!user) {
      closeUntilSignIn()
      return openTab('profile')
    }
    const context = { source, device: thisDevice(), ...recordedTrack(user.userId) }
    void send('feedback', async () => {
      const screenshots = await preparedScreenshots()
      await submitFeedback(user.accessToken, { ...feedbackForm, screenshots }, context)
    })
  }

  const label = isSending ? '正在提交…' : tab === 'feedback' && !user ? '登录后提交' : '提交'
  return (
    <BottomSheet
      name="联系我们"
      visible={request !== null}
      onClose={close}
      onBack={() => closeReaderIfOpen() || close()}
      overlay={request ? <PolicyReaderInline /> : null}
      buttons={
        isDone ? (
          <PrimaryButton label="知道了" onPress={close} />
        ) : (
          <>
            <ErrorText text={error} />
            <PrimaryButton label={label} disabled={isSending} onPress={submit} />
          </>
        )
      }
    >
      {isDone ? (
        <SentView tab={tab} />
      ) : (
        <>
          <Segments options={TABS} value={tab} onChange={showTab} />
          {tab === 'lead' ? (
            <LeadFields form={leadForm} prefill={prefill} onChange={(changes) => type('lead', changes)} />
          ) : (
            <>
              <View style={styles.top}>
                <Text style={formStyles.body}>每一条我们都会看</Text>
                {user ? (
                  <MyFeedbackLink
                    userId={user.userId}
                    onPress={() => {
                      close()
                      router.push('/my-feedback')
                    }}
                  />
                ) : null}
              </View>
              <FeedbackFields form={feedbackForm} prefill={prefill} onChange={(changes) => type('feedback', changes)} />
            </>
          )}
        </>
      )}
    </BottomSheet>
  )
}

export function MyFeedbackLink({ userId, onPress }: { userId: string; onPress: () => void }) {
  const unread = useUnreadReplies(userId)
  return (
    <Pressable role="link" onPress={onPress} style={styles.link}>
      <Text style={styles.linkText}>我的反馈</Text>
      {unread > 0 ? <View role="img" aria-label="有新回复" style={styles.dot} /> : null}
      <Glyph name="chevron-forward" size={15} color={palette.accentText} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  top: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  link: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 5 },
  linkText: { fontSize: 14, fontWeight: '700', color: palette.accentText },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: palette.danger },
})
