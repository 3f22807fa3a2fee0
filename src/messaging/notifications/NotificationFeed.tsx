/*
 * Lists the stored notices in two groups, today's and earlier ones, and opens a notice on a press.
 * The rows come from the shared store, while the request made with the access token supplies the
 * error text and tells whether an answer has come. A press on an unread notice marks it in the
 * store, tells the server and moves on to the notice's page without waiting for a reply.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { ErrorText } from '@/ui/ErrorText'
import { LoadFailed } from '@/ui/loading/LoadFailed'
import { useQuestion } from '@/ui/loading/useLoaded'
import { EmptyState, SectionLabel } from '@/ui/screenKit'
import { hrefOf } from './noticeKinds'
import { NoticeRow, noticeCard } from './noticeKit'
import { type Notification, splitByDay } from './notices'
import { markRead } from './notificationApi'
import { noticesOf, useNotificationStore } from './notificationStore'

/** The notices that the store holds, by day. */
export function NotificationFeed({ accessToken }: { accessToken: string }) {
  const items = useNotificationStore((state) => state.items)
  // Notices are asked for again and again, and what is known stays in sight meanwhile, a failure included.
  const asked = useQuestion(noticesOf(accessToken), '加载失败')
  const { today, earlier } = splitByDay(items)
  // Only an empty store gives the whole place to a failure, to nothing while no answer has come,
  // or to the empty state. With notices at hand, an error stands above them instead.
  if (items.length === 0) {
    if (asked.error) return <LoadFailed {...asked} />
    return asked.data === null ? null : (
      <EmptyState
        icon="notifications-outline"
        title="还没有通知"
        body="报名结果、发车时间、路书更新、主办方的通知都会出现在这里。"
      />
    )
  }
  return (
    <>
      <ErrorText text={asked.error} />
      <Day label="今天" notices={today} accessToken={accessToken} />
      <Day label="更早" notices={earlier} accessToken={accessToken} />
    </>
  )
}

interface DayProps {
  label: string
  notices: Notification[]
  accessToken: string
}

function Day({ label, notices, accessToken }: DayProps) {
  function open(notice: Notification) {
    // A notice that is already read skips both marks, so opening it again sends no request.
    if (!notice.read) {
      useNotificationStore.getState().markOneRead(notice.id)
      // After a failure the notice shows as unread again with the next load.
      markRead(accessToken, { ids: [notice.id] }).catch(() => {})
    }
    router.push(hrefOf(notice))
  }

  // A day without notices leaves out its heading too, so no label stands over an empty card.
  if (notices.length === 0) return null
  return (
    <View style={styles.day}>
      <SectionLabel>{label}</SectionLabel>
      <View style={noticeCard}>
        {notices.map((notice, i) => (
          <NoticeRow key={notice.id} item={notice} last={i === notices.length - 1} onPress={() => open(notice)} />
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({ day: { gap: 8 } })
