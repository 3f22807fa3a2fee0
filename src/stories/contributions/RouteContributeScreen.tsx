/*
 * Shows a signed-in user the routes they have submitted, along with the draft on this phone, and
 * leads to the editor for a new one. The list comes from a shared question to the server, the
 * draft from a file, and the two are brought into step by reading the draft again whenever the
 * list changes. The review state of each submission decides where its card leads, and the number
 * of open ones decides whether another can be started.
 */
import { router, useFocusEffect } from 'expo-router'
import { useCallback, useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { formStyles } from '@/ui/formKit'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useQuestion } from '@/ui/loading/useLoaded'
import { useNews } from '@/ui/loading/useNews'
import { usePull } from '@/ui/loading/usePull'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, EmptyState, Panel, PrimaryButton, palette, SectionLabel } from '@/ui/screenKit'
import { DraftCard, SubmissionCard } from './ContributionCard'
import { contributionsOf, useContributeStore } from './contributeStore'
import { CONTRIBUTION_TERMS } from './draftChecks'
import { readDraft } from './draftFile'
import { changedSubmissions, isLive, isUnderReview } from './reviewState'
import { draftHasContent, type RouteDraft } from './routeDraft'
import type { RouteSubmission } from './routeSubmission'

const TITLE = '贡献路线'

export const RouteContributeScreen = () => (
  <SignedInOnly
    notice="登录后才能投稿，投稿结果和探索值都记在你的账号上。"
    header={
      <>
        <PageTopBar title={TITLE} />
        <Introduction />
      </>
    }
  >
    {(user) => <Contributions {...user} />}
  </SignedInOnly>
)

/**
 * Drawn only for a signed-in user, so the user's id and token are at hand for both the list and
 * the draft.
 */
function Contributions(user: SignedInUser) {
  const { userId } = user
  const loaded = useQuestion(contributionsOf(user), '投稿加载失败，请稍后再试。')
  const { data: list, error } = loaded
  const pull = usePull()
  // Null until the file has been read, so the button first offers a new route and changes its
  // label once a draft with content is found.
  const [draft, setDraft] = useState<RouteDraft | null>(null)
  const hasDraft = draftHasContent(draft)

  // The old marks are taken from the store before everything is marked as seen, and the new list
  // is compared with those. Reading them afterwards would leave nothing to report. Without a list
  // or marks there is no news, and nothing is marked.
  const freshIds = useNews(list, () => {
    const { marks, markAllSeen } = useContributeStore.getState()
    if (!list || !marks) return []
    markAllSeen()
    return changedSubmissions(list.items, marks)
  })

  useFocusEffect(
    // Read anew with each list: the draft may have been sent meanwhile.
    // biome-ignore lint/correctness/useExhaustiveDependencies: the list is the occasion.
    useCallback(() => {
      // Runs when the page gains focus, and again while it has focus if the user or the list
      // changes. The first catches a draft edited on the other page, the second a draft whose
      // submission was answered while this page was open.
      void readDraft(userId).then(setDraft)
    }, [userId, list]),
  )

  // No id is passed, which sets the draft apart from a submission that is opened for editing
  // below.
  const write = () => router.push('/route-contribute-edit')
  // A submission under review opens in the editor. One that is live opens its public route,
  // provided it has a `routeId`. Any other gets null, and its card can't be tapped.
  const wayOf = (submission: RouteSubmission) => {
    const { id, routeId } = submission
    if (isUnderReview(submission)) {
      return () => router.push({ pathname: '/route-contribute-edit', params: { id } })
    }
    return isLive(submission) && routeId ? () => router.push({ pathname: '/explore-route', params: { routeId } }) : null
  }
  // Before the list has arrived nothing is known, so the button stays enabled. With 5 open out of
  // a maximum of 5 it is disabled, even if a draft exists; the draft's own card still opens it.
  const isFull = list !== null && list.openCount >= list.maxOpen

  // A failed refresh doesn't hide submissions that were loaded before: the notice replaces the
  // list only when there is none or it is empty. The invitation for an empty list is left out when
  // a draft exists, since the draft's card already stands there.
  return (
    <AppScreen compactTop hideAuthButton {...pull}>
      <PageTopBar title={TITLE} />
      <Introduction />
      <PrimaryButton
        label={hasDraft ? '继续填写草稿' : '贡献一条路线'}
        icon="add-circle-outline"
        disabled={isFull}
        onPress={write}
      />
      {isFull ? (
        <Text style={formStyles.muted}>{`你有 ${list.openCount} 条投稿还在审核，等审完再投新的吧。`}</Text>
      ) : null}
      <View style={styles.head}>
        <SectionLabel>我的投稿</SectionLabel>
        {list?.items.length ? <Text style={formStyles.muted}>{`${list.items.length} 条`}</Text> : null}
      </View>
      {hasDraft ? <DraftCard name={draft?.name.trim() ?? ''} onPress={write} /> : null}
      {list === null || (error && list.items.length === 0) ? (
        <NotLoaded {...loaded} retryLabel="再试一次" waiting="正在加载…" />
      ) : list.items.length === 0 && !hasDraft ? (
        <EmptyState
          icon="trail-sign-outline"
          title="还没有投稿"
          body="去过哪里觉得值得推荐？把路线分享出来，采纳后大家都能在 App 里走。"
        />
      ) : (
        list.items.map((submission) => (
          <SubmissionCard
            key={submission.id}
            submission={submission}
            isNews={freshIds.includes(submission.id)}
            onPress={wayOf(submission)}
          />
        ))
      )}
      <Terms />
    </AppScreen>
  )
}

/**
 * The icon serves as the React key in `Introduction`, so each promise needs a different one.
 */
const PROMISES: [icon: GlyphName, text: string][] = [
  ['sparkles-outline', '被采纳 +300 探索值，第一次采纳还会得到「路线共建者」标识'],
  ['person-outline', '上线后路线详情写上「由途友 某某 贡献」（用你的署名），路线卡片带「途友推荐」'],
  ['create-outline', '平台会核实、修改润色后再发布'],
]

/**
 * Used both above the sign-in notice and on the page itself, so that the terms of the offer can be
 * read before signing in.
 */
const Introduction = () => (
  <Panel title="你走过的好路线，分享给大家" icon="trail-sign-outline">
    {PROMISES.map(([icon, text]) => (
      <View key={icon} style={styles.line}>
        <Glyph name={icon} size={17} color={palette.textMuted} />
        <Text style={[formStyles.body, styles.fill]}>{text}</Text>
      </View>
    ))}
  </Panel>
)

/**
 * Folded at first, and the state is local, so it is folded again each time the page is built anew.
 * The numbers come from the position in the list, so the terms themselves must not carry any.
 */
function Terms() {
  const [isOpen, setOpen] = useState(false)
  return (
    <View>
      <Pressable role="button" aria-expanded={isOpen} onPress={() => setOpen(!isOpen)} style={styles.toggle}>
        <Glyph name="document-text-outline" size={17} color={palette.textSoft} />
        <Text style={[formStyles.body, styles.fill]}>路线贡献说明</Text>
        <Glyph name={isOpen ? 'chevron-up' : 'chevron-down'} size={17} color={palette.textMuted} />
      </Pressable>
      {isOpen ? (
        <View style={styles.terms}>
          {CONTRIBUTION_TERMS.map((term, index) => (
            <Text key={term} style={formStyles.body}>{`${index + 1}. ${term}`}</Text>
          ))}
          <Text style={formStyles.muted}>每人同时最多 5 条在审核，一天最多投 3 条。</Text>
        </View>
      ) : null}
    </View>
  )
}

/**
 * `fill` lets a text take the width that the icons beside it leave, so that long lines wrap
 * instead of pushing the chevron out.
 */
const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: 10 },
  fill: { flex: 1 },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  toggle: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 10 },
  terms: { gap: 8 },
})
