import { useFocusEffect } from 'expo-router'
import { useCallback, useEffect, useRef, useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, Text } from 'react-native'
import { errorText } from '@/server/apiRequest'
import type { SignedInUser } from '@/session/authSession'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { TopBar } from '@/ui/screen/TopBar'
import { AppScreen, EmptyState, SecondaryButton } from '@/ui/screenKit'
import { palette } from '@/ui/theme'
import { fetchMyFeedback, markFeedbackSeen } from './contactApi'
import { openContact, useContactStore } from './contactStore'
import { FeedbackCard } from './FeedbackCard'
import type { FeedbackItem } from './feedbackList'

const writeMore = () => openContact('feedback', 'app-profile')

const Top = () => (
  <TopBar title="我的反馈">
    <Pressable role="button" onPress={writeMore} style={styles.more}>
      <Text style={styles.moreLabel}>再反馈</Text>
    </Pressable>
  </TopBar>
)

export const MyFeedbackScreen = () => (
  <SignedInOnly header={<Top />} notice="登录后查看你提交过的反馈和我们的回复。">
    {(user) => <MyFeedback user={user} />}
  </SignedInOnly>
)

/** Loaded anew each time the page comes to the front: an answer may have come meanwhile. */
function useMyFeedback({ userId, accessToken }: SignedInUser) {
  const [items, setItems] = useState<FeedbackItem[] | null>(null)
  const [error, setError] = useState<string | null>(null)
  const lastLoad = useRef(0)

  const load = useCallback(async () => {
    lastLoad.current += 1
    const own = lastLoad.current
    try {
      const feedback = await fetchMyFeedback(accessToken)
      if (own !== lastLoad.current) return
      setItems(feedback.items)
      setError(null)
      if (feedback.unreadCount > 0) await markFeedbackSeen(accessToken)
      useContactStore.getState().setUnread(userId, 0)
    } catch (failure) {
      if (own === lastLoad.current) setError(errorText(failure, '我的反馈没有加载出来，请稍后再试。'))
    }
  }, [userId, accessToken])
  return { items, error, load }
}

function MyFeedback({ user }: { user: SignedInUser }) {
  const { items, error, load } = useMyFeedback(user)
  const [refreshing, setRefreshing] = useState(false)
  useFocusEffect(useCallback(() => void load(), [load]))

  // The sheet stands over this page, which stays in front meanwhile.
  const isSending = useContactStore((state) => state.feedback.isSending)
  const wasSending = useRef(isSending)
  useEffect(() => {
    if (wasSending.current && !isSending) void load()
    wasSending.current = isSending
  }, [isSending, load])

  async function refresh() {
    setRefreshing(true)
    await load()
    setRefreshing(false)
  }

  return (
    <AppScreen compactTop hideAuthButton refreshing={refreshing} onRefresh={refresh}>
      <Top />
      {error ? (
        <EmptyState
          icon="cloud-offline-outline"
          title="没有加载出来"
          body={error}
          action={<SecondaryButton icon="refresh-outline" label="再试一次" disabled={refreshing} onPress={refresh} />}
        />
      ) : null}
      {!items && !error ? <ActivityIndicator color={palette.accent} /> : null}
      {items?.length === 0 && !error ? (
        <EmptyState
          icon="chatbubble-ellipses-outline"
          title="还没有反馈"
          body="想要的新功能、遇到的问题，都可以告诉我们。处理进度和回复会显示在这里。"
          action={<SecondaryButton icon="create-outline" label="反馈一个问题" onPress={writeMore} />}
        />
      ) : null}
      {items?.map((item) => (
        <FeedbackCard key={item.id} item={item} />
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
