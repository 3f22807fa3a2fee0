/*
 * Shows the contact sheet for as long as the contact store holds a request, and sends the form of
 * the tab that request names. The drafts come from useContactForms, which lays what was typed over
 * what is prefilled; edits go back through `type` of useForm. A press on the button runs submit,
 * which asks for privacy consent, checks the form, for feedback also needs a live session, and
 * then hands the sending to `run`. Once the store says isDone, SentView takes the place of the
 * fields and the button only closes.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import { closeReaderIfOpen } from '@/consent/PolicyLink'
import { PolicyReaderInline } from '@/consent/policies/PolicyReader'
import { requirePrivacyConsent } from '@/consent/privacyStore'
import { isStageRunActive } from '@/execution/executionStore'
import { useSessionHasEnded, useSignedInUser } from '@/session/signedInUser'
import { ErrorText } from '@/ui/ErrorText'
import { Locked } from '@/ui/form/Locked'
import { useForm } from '@/ui/form/useForm'
import { formStyles } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { Segments } from '@/ui/Segments'
import { openTab } from '@/ui/screen/openTab'
import { wantToSignInAgain } from '@/ui/screen/signInAgain'
import { PrimaryButton, palette } from '@/ui/screenKit'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { submitFeedback, submitLead } from '../contactApi'
import { type ContactTab, type FeedbackForm, feedbackError, type LeadForm, leadError } from '../contactForms'
import { type ContactRequest, feedbackForm, leadForm, useContactStore, useUnreadReplies } from '../contactStore'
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

/**
 * The stores that hold the drafts, by tab. useForm works on the one of the open tab, while
 * useContactForms reads both.
 */
const FORMS = { lead: leadForm, feedback: feedbackForm }

/** The track that is being recorded, if it is this user's: a fault is found faster with it. */
function recordedTrack(userId: string) {
  // Read once, at the moment of sending. The sheet needn't redraw while a track is being recorded.
  const { activeUserId, activeEventId, trackId } = useIngestionStore.getState()
  // If one user's journey is recording while another sends feedback, the other's report carries
  // two nulls instead of a track that isn't theirs.
  return activeUserId === userId ? { eventId: activeEventId, trackId } : { eventId: null, trackId: null }
}

/** Every way to the operator: one sheet over whatever screen asked for it. */
export function ContactSheet() {
  const request = useContactStore((state) => state.request)
  // OpenSheet is mounted only while there is a request, so its hooks rest otherwise. What was
  // typed outlives it, since it is kept in the form stores.
  return request ? <OpenSheet {...request} /> : null
}

/**
 * The open tab is no local state: it comes with the request, so Segments can change it only
 * through showTab.
 */
function OpenSheet({ tab, source }: ContactRequest) {
  const { isDone, close, closeUntilSignIn, showTab, noteArrival } = useContactStore()
  const hasSessionEnded = useSessionHasEnded()
  const signedIn = useSignedInUser()
  // `user` is for whatever needs a token that still works. `signedIn` may remain after the session
  // has ended, and the link to the user's own feedback goes by that one.
  const user = hasSessionEnded ? null : signedIn
  const { prefill, lead, feedback } = useContactForms()
  // Typing and sending act on the store of the open tab. mayTell is a function, so it answers for
  // the moment it is asked and not for the last render.
  const { type, busy, error, run, fail } = useForm<LeadForm | FeedbackForm>(FORMS[tab], '提交没有成功，请稍后再试。', {
    mayTell: () => !isStageRunActive(),
  })

  // The order decides what the user meets first: consent, then a mistake in the form, then the
  // sign-in. Feedback with a gap in it is therefore never sent off to the profile tab.
  function submit() {
    if (busy) return
    // The question would stand behind the sheet; what was written stays.
    if (!requirePrivacyConsent()) return close()
    const problem = tab === 'lead' ? leadError(lead) : feedbackError(feedback)
    if (problem) return fail(problem)
    // `tab` is the one of this render, so the arrival is noted for the form that was sent even if
    // the other tab is opened meanwhile.
    const send = (submission: () => Promise<void>) => void run(submission, () => noteArrival(tab))
    // A lead needs no account: without a live session it goes out with a null token. Feedback
    // can't, and turns to the sign-in below.
    if (tab === 'lead') return send(() => submitLead(user?.accessToken ?? null, lead, source))
    if (!user) {
      closeUntilSignIn()
      // Only a session that has ended asks for a renewed sign-in; someone who wasn't signed in
      // just lands on the profile tab.
      if (hasSessionEnded) wantToSignInAgain(true)
      return openTab('profile')
    }
    // Collected before the wait for the pictures, so it describes the phone at the time of the
    // press.
    const context = { source, device: thisDevice(), ...recordedTrack(user.userId) }
    send(async () => {
      // Waiting inside the submission lets `run` cover it too: a picture that can't be read throws
      // here, and nothing is submitted. The result replaces the chosen places in the form by those
      // of the smaller copies.
      const screenshots = await preparedScreenshots()
      await submitFeedback(user.accessToken, { ...feedback, screenshots }, context)
    })
  }

  // Being busy comes first, then the missing session, which changes the label for feedback only.
  const label = busy ? '正在提交…' : tab === 'feedback' && !user ? '登录后提交' : '提交'
  // Going back first closes a policy that is open over the sheet; only if there was none does it
  // close the sheet itself.
  return (
    <BottomSheet
      name="联系我们"
      visible
      onClose={close}
      onBack={() => closeReaderIfOpen() || close()}
      overlay={<PolicyReaderInline />}
      buttons={
        isDone ? (
          <PrimaryButton label="知道了" onPress={close} />
        ) : (
          <>
            <ErrorText text={error} />
            <PrimaryButton label={label} disabled={busy} onPress={submit} />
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
            <Locked isLocked={busy} gap={10}>
              <LeadFields form={lead} prefill={prefill} onChange={type} />
            </Locked>
          ) : (
            <>
              <View style={styles.top}>
                <Text style={formStyles.body}>每一条我们都会看</Text>
                {signedIn ? (
                  <MyFeedbackLink
                    userId={signedIn.userId}
                    onPress={() => {
                      // The sheet lies over the screens, so it has to go before the page is
                      // pushed.
                      close()
                      router.push('/my-feedback')
                    }}
                  />
                ) : null}
              </View>
              <Locked isLocked={busy} gap={10}>
                <FeedbackFields form={feedback} prefill={prefill} onChange={type} />
              </Locked>
            </>
          )}
        </>
      )}
    </BottomSheet>
  )
}

/** @public */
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
