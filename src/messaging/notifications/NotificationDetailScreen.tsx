/*
 * Shows one notice in full to a signed-in user: a card with its text, then buttons to its event or
 * to the messages tab where the notice carries the matching id. The id comes from the route under
 * either of two names, and the notice is fetched by it with the user's access token. Once the
 * answer is there, the shared notification store is told that this notice is read, so that the
 * pages which draw from the store can follow. Without an id, an empty state takes the place of the
 * loading view.
 */
import { router } from 'expo-router'
import { useEffect } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { openTab } from '@/ui/screen/openTab'
import { AppScreen, EmptyState, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { clockText, timeOf } from '@/ui/texts/localTime'
import { SIGN_IN_FOR_NOTICES } from './NotificationsScreen'
import { LevelTag, noticeCard, StartClockNote, TopBar } from './noticeKit'
import { dayText, type Notification } from './notices'
import { fetchNotification } from './notificationApi'
import { useNotificationStore } from './notificationStore'

/** Links from outside call the id by its longer name. */
export const NotificationDetailScreen = ({ id, notification_id }: { id?: string; notification_id?: string }) => (
  <SignedInOnly notice={SIGN_IN_FOR_NOTICES} header={<TopBar title="通知详情" />}>
    {(user) => <Detail user={user} id={id || notification_id || null} />}
  </SignedInOnly>
)

/**
 * The id is null when neither route parameter holds text, since an empty string is passed over by
 * the || in the parent as well.
 */
function Detail({ user, id }: { user: SignedInUser; id: string | null }) {
  // The key carries the id, so each notice is loaded under a key of its own; without an id the key
  // is null.
  const loaded = useLoaded(
    id && `notice ${id}`,
    () => fetchNotification(user.accessToken, id ?? ''),
    '通知没有加载出来',
  )
  const notice = loaded.data
  // The effect depends on the id and not on the notice object: a reload that brings a new object
  // for the same notice doesn't mark it again.
  const readId = notice?.id
  // Runs only after the notice has loaded, so one that failed to load is not marked. Only the
  // store is told from here.
  useEffect(() => {
    if (readId) useNotificationStore.getState().markOneRead(readId)
  }, [readId])

  // The order of the branches matters: a loaded notice comes first, then the missing id, and what
  // remains is either still loading or has failed, which NotLoaded shows.
  return (
    <AppScreen compactTop compactBottom hideAuthButton>
      <TopBar title="通知详情" />
      {notice ? (
        <>
          <NoticeCard notice={notice} />
          {notice.eventId ? (
            <PrimaryButton
              label="去看活动"
              onPress={() => router.push({ pathname: '/event-detail', params: { eventId: notice.eventId ?? '' } })}
            />
          ) : null}
          {notice.broadcastId ? <SecondaryButton label="打开消息" onPress={() => openTab('messages')} /> : null}
        </>
      ) : id === null ? (
        <EmptyState icon="notifications-outline" title="没有这条通知" body="打开它的链接不完整，请从通知列表里查看。" />
      ) : (
        <NotLoaded {...loaded} title="通知没有加载出来" />
      )}
    </AppScreen>
  )
}

/**
 * The sender block needs a sender's name or an event's name. With an event alone, the app's name
 * stands in for the sender; a role alone doesn't bring up the block.
 */
function NoticeCard({ notice }: { notice: Notification }) {
  const { senderName, senderRole, eventName, level, title, body } = notice
  return (
    <View style={[noticeCard, styles.card]}>
      {senderName || eventName ? (
        <View style={styles.sender}>
          <Text style={styles.senderName}>{senderName || 'Ranvik'}</Text>
          <Text style={styles.muted}>{[senderRole, eventName].filter(Boolean).join(' · ')}</Text>
        </View>
      ) : null}
      <View style={styles.tag}>
        <LevelTag level={level} />
      </View>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      {body ? (
        <Text selectable style={styles.body}>
          {body}
        </Text>
      ) : null}
      <StartClockNote notice={notice} />
      <Text style={styles.footnote}>{footnoteOf(notice)}</Text>
    </View>
  )
}

/**
 * Builds up to three lines: time of sending, audience, SMS remark. Parts that are null, false or
 * empty are filtered out, so no blank line is left between the others.
 */
function footnoteOf({ createdAt, audienceText, smsSent }: Notification): string {
  const time = timeOf(createdAt)
  const sms = smsSent && '这条是紧急通知：没装 App 或推送没到的，同时收到了短信'
  // Compared with null, so that a time of 0 would still count. A notice of 7 March, 09:05 on the
  // phone's clock, begins with "3 月 7 日 09:05 发送"; an unreadable time drops this line alone.
  return [time !== null && `${dayText(new Date(time))} ${clockText(time)} 发送`, audienceText, sms]
    .filter(Boolean)
    .join('\n')
}

const styles = StyleSheet.create({
  card: { gap: 12, padding: 18 },
  sender: {
    gap: 2,
    paddingBottom: 12,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.border,
  },
  senderName: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  muted: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  tag: { alignItems: 'flex-start' },
  title: { fontSize: 21, lineHeight: 29, fontWeight: '800', color: palette.text },
  body: { fontSize: 15, lineHeight: 24, color: palette.textSoft },
  footnote: {
    overflow: 'hidden',
    padding: 12,
    borderRadius: 12,
    fontSize: 12.5,
    lineHeight: 20,
    color: palette.textMuted,
    backgroundColor: palette.surfaceDeep,
  },
})
