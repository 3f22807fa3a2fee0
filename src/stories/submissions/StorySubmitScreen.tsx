/*
 * Lets a signed-in writer send one story to the website, see what became of it and withdraw it.
 * The server's state is loaded once the story is known, and the answer to a submission or
 * withdrawal is put into that state, which decides what is drawn. What the writer typed is kept
 * apart from it and laid over the defaults at each render. A pending or published submission shows
 * its card with the withdrawal button; otherwise the form appears if the server allows it, below
 * the card of an earlier submission if there is one.
 */
import { Text } from 'react-native'
import { openLink } from '@/platform/otherApps/links'
import { mayBeOther } from '@/server/confirmed'
import type { SignedInUser } from '@/session/authSession'
import { appAlert } from '@/ui/dialogs/dialogs'
import { FormError } from '@/ui/form/FormError'
import { useForm } from '@/ui/form/useForm'
import { useHeard } from '@/ui/form/useHeard'
import { formStyles } from '@/ui/formKit'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { useTold } from '@/ui/loading/useTold'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, EmptyState, SecondaryButton } from '@/ui/screenKit'
import { useTask } from '@/ui/useTask'
import { StorySubmissionCard } from './StorySubmissionCard'
import { SubmissionForm } from './SubmissionForm'
import {
  EMPTY_SUBMISSION_FORM,
  isActiveSubmission,
  type SiteSubmission,
  type SiteSubmissionForm,
  submissionFormError,
} from './siteSubmission'
import {
  fetchSiteSubmissionState,
  submissionMaking,
  submitStoryToSite,
  withdrawSiteSubmission,
} from './siteSubmissionApi'
import { useDefaultPenName } from './useDefaultPenName'

const TITLE = '投稿到官网'

/**
 * `key` makes a new Submit for another story, so nothing held by the component passes from one
 * story to the next.
 */
export const StorySubmitScreen = ({ id }: { id?: string }) => (
  <SignedInOnly notice="登录后才能投稿。" header={<PageTopBar title={TITLE} />}>
    {(user) => (
      <AppScreen compactTop hideAuthButton>
        <PageTopBar title={TITLE} />
        {id ? (
          <Submit key={id} storyId={id} user={user} />
        ) : (
          <EmptyState icon="lock-closed-outline" title="暂时不能投稿" body="没有指定故事。" />
        )}
      </AppScreen>
    )}
  </SignedInOnly>
)

const SUBMIT_FAILED = '投稿没有成功，请稍后再试。'
const WITHDRAWAL_FAILED = '撤回没有成功，请稍后再试。'

function Submit({ storyId, user }: { storyId: string; user: SignedInUser }) {
  const { accessToken } = user
  const loaded = useLoaded(
    `site-submission ${storyId}`,
    () => fetchSiteSubmissionState(accessToken, storyId),
    '投稿信息加载失败，请稍后再试。',
  )
  const [state, tell] = useTold(loaded.data)
  // Keeps the version of the terms that was agreed to, not a yes or no, so consent lapses by
  // itself: 'v1' agreed to and 'v2' loaded gives false. The form's onChange below turns its tick
  // into that version, and an unticked box into null.
  const kept = useForm<SiteSubmissionForm & { agreedTo: string | null }>(`site submission ${storyId}`, SUBMIT_FAILED)
  const { typed, type, busy, error, run, fail } = kept
  const withdrawal = useTask(WITHDRAWAL_FAILED)
  const proposed = useDefaultPenName(user)

  const submission = state?.submission ?? null
  const isActive = isActiveSubmission(submission)
  // A user who agreed to other terms hasn't agreed to these.
  const consent = state !== null && typed.agreedTo === state.licenseVersion
  // The order counts: the proposed name fills in until the writer types one, typed values win over
  // both, and the derived consent comes last.
  const form = { ...EMPTY_SUBMISSION_FORM, penName: proposed, ...typed, consent }
  // Built anew at each render, so it matches the form as it stands. The empty version applies only
  // before the state has loaded, when nothing can be submitted yet.
  const making = submissionMaking(storyId, form, state?.licenseVersion ?? '')

  // Replaces the submission alone; the permission and the terms stay as loaded. Does nothing
  // before there is a state.
  const show = (latest: SiteSubmission) => state && tell({ ...state, submission: latest })

  /** False where what was chosen hasn't arrived: the form has it again after a withdrawal. */
  function submitted(sent: SiteSubmission): boolean {
    // Comes before the comparison because the card is needed either way: the notice asks for a
    // withdrawal, and the button for that is on the card.
    show(sent)
    if (!mayBeOther(sent)) return true
    appAlert('这篇故事已经投过稿了', `官网收到的是之前提交的内容，署名「${sent.author}」。要改，先撤回再重新投稿。`)
    return false
  }

  // Covers a submission whose answer was lost and which turns up when the state is loaded again:
  // it goes through `submitted` as the answer would have. An inactive one is passed as null, so an
  // old rejected or withdrawn submission isn't taken for the new one.
  useHeard(kept, () => making, isActive ? submission : null, submitted)

  // Has to stay below the hooks above, since React needs the same hooks at every render.
  if (!state) return <NotLoaded {...loaded} title="没有加载出来" retryLabel="再试一次" />

  function submit() {
    const problem = submissionFormError(form)
    if (problem) fail(problem)
    else void run(() => submitStoryToSite(accessToken, storyId, making), submitted)
  }

  // Nothing is sent until the second button is pressed. The answer then goes through `show`, and
  // as a withdrawn submission isn't active, the card loses its button and the form can return.
  const withdraw = ({ id, status }: SiteSubmission) =>
    appAlert(
      '撤回这篇投稿？',
      status === 'published'
        ? '官网上会立即下线，照片也一起撤下。之后可以重新投稿。'
        : '撤回后不再审核，之后可以重新投稿。',
      [
        { text: '先不撤', style: 'cancel' },
        {
          text: '撤回',
          style: 'destructive',
          onPress: () => void withdrawal.run(() => withdrawSiteSubmission(accessToken, id), show),
        },
      ],
    )

  // Only an address that starts with http or https, in capitals or not, gets a button. Another
  // scheme, or none, gives null.
  const pageUrl = submission?.publicUrl && /^https?:\/\//i.test(submission.publicUrl) ? submission.publicUrl : null
  return (
    <>
      {submission ? (
        <StorySubmissionCard
          submission={submission}
          trailing={<Text style={[formStyles.muted, { flexShrink: 1 }]}>署名 {submission.author}</Text>}
        >
          {pageUrl ? (
            <SecondaryButton
              label="在官网上看"
              icon="open-outline"
              onPress={() => void openLink(pageUrl).catch(() => {})}
            />
          ) : null}
          {isActive ? (
            <SecondaryButton
              label={withdrawal.busy ? '正在撤回…' : '撤回投稿'}
              icon="arrow-undo-outline"
              disabled={withdrawal.busy}
              onPress={() => withdraw(submission)}
            />
          ) : null}
        </StorySubmissionCard>
      ) : null}
      {isActive ? (
        <>
          <Text style={formStyles.muted}>
            官网上是投稿那一刻的内容。之后在 App 里改了故事，官网不会跟着变；想更新，先撤回再重新投稿。
          </Text>
          <FormError text={withdrawal.error} />
        </>
      ) : state.allowed ? (
        <SubmissionForm
          form={form}
          terms={state}
          error={error}
          busy={busy}
          isAgain={submission !== null}
          onChange={({ consent: agrees, ...changes }) =>
            type(agrees === undefined ? changes : { agreedTo: agrees ? state.licenseVersion : null })
          }
          onSubmit={submit}
        />
      ) : (
        <EmptyState icon="lock-closed-outline" title="暂时不能投稿" body={state.reason ?? '这篇故事暂时不能投稿。'} />
      )}
    </>
  )
}
