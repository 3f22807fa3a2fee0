/*
 * Draws the messages tab: one notice on top, then hints about the connection, the events that
 * still lack a group, and the groups, running ones before read-only ones. useChatTab loads the
 * session and connects; the outcome arrives through the chat store, which both the screen and its
 * Groups sections read. A load error shows up either in the LoadFailed card, when the session
 * failed, or as a hint, when only the connection did. Pressing a row opens the chat by its
 * imGroupId.
 */
import { router } from 'expo-router'
import { StyleSheet, Text, View } from 'react-native'
import { useWorkbenchStore } from '@/events/workbenchStore'
import type { SignedInUser } from '@/session/authSession'
import { TutorialHintCard } from '@/support/tutorials/TutorialHintCard'
import { ScreenHeader } from '@/ui/covers'
import { ErrorText } from '@/ui/ErrorText'
import { LoadFailed } from '@/ui/loading/LoadFailed'
import { usePull } from '@/ui/loading/usePull'
import { AppScreen, EmptyState, Panel, PrimaryButton, palette, SecondaryButton, SectionLabel } from '@/ui/screenKit'
import { listStyles } from '@/ui/settingsKit'
import type { ChatGroup } from '../chat/chatRecords'
import { useChatStore } from '../chat/chatStore'
import { useReconnect } from '../chat/useReconnect'
import { NoticeEntryCard } from '../notifications/noticeKit'
import { useNotificationStore } from '../notifications/notificationStore'
import { useNoticeList } from '../notifications/useNoticeList'
import { GroupRow } from './GroupRow'
import { useChatTab } from './useChatTab'

/** The notices in one card, and the groups of the user's events. */
export function ChatMessagesScreen({ user }: { user: SignedInUser }) {
  const session = useChatStore((state) => state.session)
  const hasAnswer = useChatStore((state) => state.isKnown)
  const isTakenOver = useChatStore((state) => state.isTakenOver)
  const latest = useNotificationStore((state) => state.items[0] ?? null)
  const unread = useNotificationStore((state) => state.unread)
  // Called for its effect alone; this screen has no use for the pull and readAll that it returns.
  useNoticeList(user)
  // failure.error and connectionError are split from one load error, so they are never both set.
  // creating is the eventId whose group is being made, or null.
  const { failure, connectionError, creating, message, confirmCreate } = useChatTab(user)
  // An earlier answer doesn't count once the session has failed. Otherwise an empty state could
  // claim that there are no groups right beside the card that says they couldn't be loaded.
  const isKnown = hasAnswer && !failure.error

  // The lists below are drawn without asking isKnown, so that groups the store still holds stay on
  // screen after a failed load.
  const { enabled, groups, creatable } = session
  const open = groups.filter(({ readonly }) => !readonly)
  // The numbering goes on from the open groups: with 3 open and 2 archived ones, the archived rows
  // get the indexes 3 and 4.
  const archived = groups.filter(({ readonly }) => readonly)
  const pull = usePull()
  const { busy, error: notReconnected, reconnect } = useReconnect(user)

  // The second empty state also needs creatable to be empty: an owner without groups sees the
  // cards for creating them instead. While one group is being made, the buttons of all events are
  // disabled, but only the one with the matching eventId changes its label.
  return (
    <AppScreen compactTop compactBottom hideAuthButton {...pull}>
      <ScreenHeader title="消息" />
      <NoticeEntryCard latest={latest} unread={unread} onPress={() => router.push('/notifications')} />
      <LoadFailed title="活动群没有加载出来" {...failure} />
      {isTakenOver ? (
        <Panel>
          <Hint text="群聊在你的另一部手机上打开着，这里收不到新消息。" />
          <SecondaryButton
            size="compact"
            icon="refresh-outline"
            label={busy ? '正在连接…' : '重连'}
            disabled={busy}
            onPress={reconnect}
          />
          <ErrorText text={notReconnected} />
        </Panel>
      ) : null}
      {connectionError ? <Hint text={`${connectionError}（群还能进，最近消息暂时看不到）`} /> : null}
      {isKnown && !enabled ? (
        <EmptyState icon="chatbubbles-outline" title="暂时没有消息" body={session.message ?? '群聊还没有开通。'} />
      ) : null}
      {message ? <Hint text={message} /> : null}
      {enabled && creatable.length > 0 ? (
        <View style={styles.section}>
          <SectionLabel>你负责的活动 · 还没有群</SectionLabel>
          {creatable.map((event) => (
            <Panel key={event.eventId}>
              <View>
                <Text numberOfLines={1} style={styles.name}>
                  {event.name}
                </Text>
                <Text style={styles.muted}>{`名单上 ${event.memberCount} 人 · 建群后自动进群`}</Text>
              </View>
              <PrimaryButton
                size="compact"
                label={creating === event.eventId ? '创建中…' : '创建活动群'}
                disabled={creating !== null}
                onPress={() => confirmCreate(event)}
              />
            </Panel>
          ))}
          <TutorialHintCard placement="messages_owner" />
        </View>
      ) : null}
      {isKnown && enabled && groups.length === 0 && creatable.length === 0 ? (
        <>
          <EmptyState
            icon="chatbubbles-outline"
            title="还没有群"
            body="活动负责人创建活动群后，你会自动进群，不用做任何操作。"
          />
          <TutorialHintCard placement="messages_empty" />
        </>
      ) : null}
      <Groups title="进行中" groups={open} firstIndex={0} />
      <Groups title="已结束 · 只读" groups={archived} firstIndex={open.length} />
      {enabled && groups.length > 0 ? (
        <Text style={listStyles.note}>群里只显示昵称和头像，不显示报名姓名和手机号。成员按报名名单自动维护。</Text>
      ) : null}
    </AppScreen>
  )
}

const Hint = ({ text }: { text: string }) => (
  <Text role="alert" style={styles.hint}>
    {text}
  </Text>
)

/**
 * Joins three sources for each row: the group from the session, its conversation by imGroupId and
 * its cover by eventId.
 */
function Groups({ title, groups, firstIndex }: { title: string; groups: ChatGroup[]; firstIndex: number }) {
  const conversations = useChatStore((state) => state.conversations)
  // Decides what a missing conversation means: no messages (undefined) once they are known, not
  // told yet (null) before.
  const areMessagesKnown = useChatStore((state) => state.areMessagesKnown)
  const events = useWorkbenchStore((state) => state.events)
  // Must stay below the hooks: React needs the same ones on every render, and an empty list may
  // fill up later.
  if (groups.length === 0) return null
  return (
    <View style={styles.section}>
      <SectionLabel>{title}</SectionLabel>
      {groups.map((group, i) => (
        <GroupRow
          key={group.imGroupId}
          group={group}
          conversation={conversations[group.imGroupId] ?? (areMessagesKnown ? undefined : null)}
          cover={events.find(({ eventId }) => eventId === group.eventId)?.coverImageUrl ?? null}
          index={firstIndex + i}
          onPress={() => router.push({ pathname: '/chat', params: { groupId: group.imGroupId } })}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: 8 },
  name: { fontSize: 15, lineHeight: 22, fontWeight: '700', color: palette.text },
  muted: { fontSize: 12.5, lineHeight: 19, color: palette.textMuted },
  hint: { fontSize: 13, lineHeight: 20, color: palette.warningText },
})
