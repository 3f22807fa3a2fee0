/*
 * Runs the wizard for contributing a route, from the first step to sending, for a signed-in user.
 * One store, made by `routeEditorOf`, holds the draft, the current step, the running job and the
 * outcome; the screen subscribes to it and spreads it into the page of the current step. Opening
 * fills `draft`, and until then only a loading or error view is drawn. The foot button calls
 * `next` on every step, and when the store sets `end` the screen closes itself. On unmount the
 * store is told through `leave`.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { KeyboardAvoidingView, ScrollView, StyleSheet, View } from 'react-native'
import { useStore } from 'zustand'
import type { SignedInUser } from '@/session/authSession'
import { useSessionHasEnded } from '@/session/signedInUser'
import { Banner } from '@/ui/detailKit'
import { appAlert } from '@/ui/dialogs/dialogs'
import { FormError } from '@/ui/form/FormError'
import { Loading } from '@/ui/loading/Loading'
import { useLoaded } from '@/ui/loading/useLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { useGoBack } from '@/ui/screen/goBack'
import { usePageInsets } from '@/ui/screen/insets'
import { PageFoot } from '@/ui/screen/PageFoot'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { READABLE_WIDTH } from '@/ui/screen/readableWidth'
import { AppScreen, EmptyState, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { useLeaveGuard } from '@/ui/useLeaveGuard'
import { useDefaultPenName } from '../../submissions/useDefaultPenName'
import { STEPS, validateAuthorName } from '../draftChecks'
import { LineStep } from '../lineStep/LineStep'
import { routeEditorOf } from '../routeEditor'
import { BasicsStep } from './BasicsStep'
import { ConfirmStep } from './ConfirmStep'
import { PhotosStep } from './PhotosStep'
import { PitchStep } from './PitchStep'
import { WizardBar } from './WizardBar'

/**
 * Title for a new contribution, and for the bar shown to those who aren't signed in; changing an
 * existing one has its own title.
 */
const TITLE = '贡献路线'

/** `id`: a contribution under review, to be changed. Without it a new one, begun or gone on with. */
export const RouteContributeEditScreen = ({ id }: { id?: string }) => (
  <SignedInOnly notice="登录后才能投稿。" header={<PageTopBar title={TITLE} />}>
    {(user) => <Wizard key={id} user={user} submissionId={id ?? null} />}
  </SignedInOnly>
)

/** In the order of `STEPS`. */
const STEP_PAGES = [LineStep, BasicsStep, PitchStep, PhotosStep, ConfirmStep]

/**
 * `validateAuthorName` answers null when it finds nothing wrong, so null means that the name fits.
 * It stands outside the component to remain the same function on every render.
 */
const isFitForRoutes = (name: string) => validateAuthorName(name) === null

/**
 * The `key` given by the screen mounts this anew for another `id`, so a store is never carried
 * over from one contribution to the next.
 */
function Wizard({ user, submissionId }: { user: SignedInUser; submissionId: string | null }) {
  // The initializer function runs on the first render only; calling `routeEditorOf` directly in
  // the body would make a new store each time.
  const [editor] = useState(() => routeEditorOf(user, submissionId))
  const state = useStore(editor)
  const { draft, reviewNote, step, error, busy, isChanged, end, goTo } = state
  const loaded = useLoaded(`route-submission ${submissionId}`, state.open, '投稿加载失败，请稍后再试。', {
    answer: 'held',
  })
  const insets = usePageInsets()
  const goBack = useGoBack()
  const body = useRef<ScrollView>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: each step begins at its top.
  useEffect(() => body.current?.scrollTo({ y: 0, animated: false }), [step])

  // `editor` stays the same while mounted, so this cleanup belongs to unmounting. `getState()` is
  // read at that moment, not at the first render.
  useEffect(() => () => editor.getState().leave(), [editor])

  const proposed = useDefaultPenName(user, isFitForRoutes)
  const isReady = draft !== null
  // Waits for the draft before proposing a pen name, and proposes again if `proposed` changes
  // later.
  useEffect(() => {
    if (isReady) editor.getState().propose(proposed)
  }, [editor, proposed, isReady])

  const hasSessionEnded = useSessionHasEnded()
  // Only changes to a contribution already handed in count as lost. For a new draft this is always
  // false. An upload still running counts even when `isChanged` is false, and once the session has
  // ended the question is no longer asked.
  const isLost = submissionId !== null && !hasSessionEnded && (isChanged || busy !== null)
  const leave = useLeaveGuard(isLost, (go) =>
    appAlert('放弃这次修改？', '改的内容不会保存，投稿保持原样。', [
      { text: '继续改', style: 'cancel' },
      { text: '放弃', style: 'destructive', onPress: go },
    ]),
  )
  // As an effect event it sees the latest `end`, `leave` and `goBack` without making the effect
  // below depend on them; otherwise a new `goBack` could close the screen a second time. Any other
  // `end` than `sent` leaves without the thanks.
  const close = useEffectEvent(() => {
    leave(goBack)
    if (end === 'sent') {
      appAlert('已提交', '谢谢你的分享！一般 3 个工作日内审核，结果在「我的投稿」里看。', [{ text: '好' }])
    }
  })
  useEffect(() => {
    if (end) close()
  }, [end])

  // This return has to stay below all hooks, since React needs them called in the same order on
  // each render. A contribution with `isDecided` set gets no retry button.
  if (!draft) {
    return (
      <AppScreen compactTop hideAuthButton>
        <PageTopBar title={submissionId ? '修改投稿' : TITLE} />
        {loaded.error ? (
          <EmptyState
            icon="alert-circle-outline"
            title="打不开这条投稿"
            body={loaded.error}
            action={
              state.isDecided ? null : <SecondaryButton label="重试" icon="refresh-outline" onPress={loaded.reload} />
            }
          />
        ) : (
          <Loading />
        )}
      </AppScreen>
    )
  }

  // A `step` beyond the list finds no page and falls back to the confirming one.
  const Step = STEP_PAGES[step] ?? ConfirmStep
  // Guards `STEPS[step + 1]` in the button's label, which has no title to name after the last
  // step.
  const isLast = step === STEPS.length - 1
  const sendLabel = submissionId ? '改好了，重新提交' : '提交投稿'
  // Going back moves one step down; on step 0 it waits for `keep()` and then leaves. Saving leaves
  // only if `saveDraft()` resolves to a truthy value, so a failed save keeps the user here with
  // the text. `draft` is passed again after the spread because the check above has ruled out null
  // for it.
  return (
    <View style={[styles.page, { paddingTop: insets.top, paddingLeft: insets.left, paddingRight: insets.right }]}>
      <KeyboardAvoidingView behavior="padding" style={styles.fill}>
        <WizardBar
          title={submissionId ? '修改投稿' : TITLE}
          step={step}
          // The list that comes next shows the draft as it was left.
          onBack={() => (step > 0 ? goTo(step - 1) : void state.keep().then(goBack))}
          onSave={submissionId ? null : () => void state.saveDraft().then((isSaved) => isSaved && leave(goBack))}
        />
        <ScrollView
          ref={body}
          style={[styles.fill, busy === 'submit' && styles.still]}
          contentContainerStyle={styles.body}
          keyboardShouldPersistTaps="handled"
        >
          {reviewNote ? <Banner title="审核留言" body={reviewNote} /> : null}
          <Step {...state} draft={draft} accessToken={user.accessToken} />
        </ScrollView>
        <PageFoot>
          <FormError text={error} />
          <PrimaryButton
            icon={isLast ? 'paper-plane-outline' : 'arrow-forward'}
            label={!isLast ? `下一步：${STEPS[step + 1]}` : busy === 'submit' ? '正在提交…' : sendLabel}
            disabled={busy !== null}
            onPress={() => void state.next()}
          />
        </PageFoot>
      </KeyboardAvoidingView>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: palette.bg },
  fill: { flex: 1 },
  // A draft that is being sent can't be changed.
  still: { pointerEvents: 'none', opacity: 0.6 },
  body: { width: '100%', maxWidth: READABLE_WIDTH, alignSelf: 'center', gap: 14, padding: 16, paddingBottom: 32 },
})
