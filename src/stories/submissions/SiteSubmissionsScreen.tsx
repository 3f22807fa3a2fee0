/*
 * Shows the signed-in user's story submissions as cards, each of which opens the submit page of
 * its story. The list is fetched with the user's token once `SignedInOnly` has handed the user
 * over, and passes through `latestOfEachStory` before it is drawn. A row leading to the
 * contributed routes closes the page, whatever became of the loading.
 */
import { router } from 'expo-router'
import type { SignedInUser } from '@/session/authSession'
import { Glyph } from '@/ui/Glyph'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { usePull } from '@/ui/loading/usePull'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, EmptyState, palette, SecondaryButton } from '@/ui/screenKit'
import { ListGroup, ListRow } from '@/ui/settingsKit'
import { Tappable } from '@/ui/Tappable'
import { StorySubmissionCard } from './StorySubmissionCard'
import { latestOfEachStory } from './siteSubmission'
import { fetchMySiteSubmissions } from './siteSubmissionApi'

const TITLE = '我的投稿'

/**
 * `Submissions` is made inside the render function because it needs a user: its loading can't
 * start without a token. It draws its own top bar, so the `header` given here carries the same
 * title.
 */
export const SiteSubmissionsScreen = () => (
  <SignedInOnly notice="登录后查看投到官网的故事。" header={<PageTopBar title={TITLE} />}>
    {(user) => <Submissions {...user} />}
  </SignedInOnly>
)

function Submissions({ accessToken }: SignedInUser) {
  const loaded = useLoaded(
    'site-submissions',
    () => fetchMySiteSubmissions(accessToken),
    '我的投稿加载失败，请稍后再试。',
  )
  // An error goes before data, and missing data counts as not loaded; only a list that did arrive
  // with no entries shows the empty state. The cards don't look at `error`: they are drawn from
  // `data ?? []`, so null gives none, and data held beside an error still shows below the
  // `NotLoaded` part.
  const { data, error } = loaded
  const pull = usePull()
  // Cards are keyed by the submission's `id` but open `/story-submit` with its `storyId`, as that
  // page is asked for by story.
  return (
    <AppScreen compactTop hideAuthButton {...pull}>
      <PageTopBar title={TITLE} />
      {error || !data ? (
        <NotLoaded {...loaded} title="没有加载出来" retryLabel="再试一次" />
      ) : data.length === 0 ? (
        <EmptyState
          icon="paper-plane-outline"
          title="还没有投过稿"
          body="写好的旅程故事可以投稿到Ranvik官网，让更多人看到你走过的路。打开一篇故事，点底部的「投稿到官网」。"
          action={
            <SecondaryButton label="去我的旅程故事" icon="book-outline" onPress={() => router.push('/stories')} />
          }
        />
      ) : null}
      {latestOfEachStory(data ?? []).map((submission) => (
        <Tappable
          key={submission.id}
          onPress={() => router.push({ pathname: '/story-submit', params: { id: submission.storyId } })}
        >
          <StorySubmissionCard
            submission={submission}
            trailing={<Glyph name="chevron-forward" size={18} color={palette.textMuted} />}
          />
        </Tappable>
      ))}
      <ListGroup>
        <ListRow
          icon="trail-sign-outline"
          label="贡献的路线"
          detail="审核结果和要补充的内容在这里看"
          onPress={() => router.push('/route-contribute')}
        />
      </ListGroup>
    </AppScreen>
  )
}
