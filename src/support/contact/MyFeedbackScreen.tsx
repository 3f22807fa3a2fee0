/*
 * Shows signed-in users the feedback they have sent, and asks guests to sign in first. Loading the
 * list also counts as reading it: the server is told, and the unread count in the contact store
 * goes to zero. The cards still mark what was new, because the loaded items keep the flags they
 * had before that.
 */
import { Pressable, StyleSheet, Text } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { useNews } from '@/ui/loading/useNews'
import { usePull } from '@/ui/loading/usePull'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, EmptyState, palette, SecondaryButton } from '@/ui/screenKit'
import { fetchMyFeedback, markFeedbackSeen } from './contactApi'
import { openContact, useContactStore } from './contactStore'
import { FeedbackCard } from './FeedbackCard'
import type { FeedbackItem } from './feedbackList'

const writeMore = () => openContact('feedback', 'app-profile')

const Top = () => (
  <PageTopBar title="我的反馈">
    <Pressable role="button" onPress={writeMore} style={styles.more}>
      <Text style={styles.moreLabel}>再反馈</Text>
    </Pressable>
  </PageTopBar>
)

export const MyFeedbackScreen = () => (
  <SignedInOnly header={<Top />} notice="登录后查看你提交过的反馈和我们的回复。">
    {(user) => <MyFeedback user={user} />}
  </SignedInOnly>
)

/**
 * The list is fetched before anything is marked as seen; the other way round, the answer could
 * come back without its unread flags.
 */
async function loadFeedback({ userId, accessToken }: SignedInUser): Promise<FeedbackItem[]> {
  const { items, unreadCount } = await fetchMyFeedback(accessToken)
  // Not awaited, so the list doesn't wait for it; markFeedbackSeen swallows its own failures.
  if (unreadCount > 0) void markFeedbackSeen(accessToken)
  // Clears the count at once rather than with the next poll, and under this user's id, since
  // useUnreadReplies ignores a count that belongs to somebody else.
  useContactStore.getState().setUnread(userId, 0)
  return items
}

function MyFeedback({ user }: { user: SignedInUser }) {
  const loaded = useLoaded('feedback', () => loadFeedback(user), '我的反馈没有加载出来，请稍后再试。')
  const { data: items, error } = loaded
  // The cards take their unread mark from this list of ids and not from the item itself.
  const news = useNews(items, () => items?.filter(({ unread }) => unread).map(({ id }) => id) ?? [])
  const pull = usePull()

  // After a failed reload the error notice and the earlier cards can stand together, while the
  // empty state needs a load without an error.
  return (
    <AppScreen compactTop hideAuthButton {...pull}>
      <Top />
      {items && !error ? null : <NotLoaded {...loaded} title="没有加载出来" retryLabel="再试一次" />}
      {items?.length === 0 && !error ? (
        <EmptyState
          icon="chatbubble-ellipses-outline"
          title="还没有反馈"
          body="想要的新功能、遇到的问题，都可以告诉我们。处理进度和回复会显示在这里。"
          action={<SecondaryButton icon="create-outline" label="反馈一个问题" onPress={writeMore} />}
        />
      ) : null}
      {items?.map((item) => (
        <FeedbackCard key={item.id} item={{ ...item, unread: news.includes(item.id) }} />
      ))}
      {items && items.length > 0 ? (
        <Text style={styles.legend}>状态：已收到 → 已确认 → 计划做 → 已上线；不做的写「暂不做」并说明原因。</Text>
      ) : null}
    </AppScreen>
  )
}

const styles = StyleSheet.create({
  more: { minHeight: 44, justifyContent: 'center', paddingLeft: 10 },
  moreLabel: { fontSize: 14, fontWeight: '700', color: palette.accentText },
  legend: { fontSize: 12.5, lineHeight: 19, color: palette.textMuted },
})
