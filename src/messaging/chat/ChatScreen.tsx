/*
 * Shows one group's messages to a signed-in user, with a top bar, an input and a sheet for
 * reports. `useChatRoom` supplies the messages and the state of the connection, while the chat
 * store holds the group's detail and the crew-only switch. `ChatRoom` joins the two into the list
 * that is shown; `Head` and `WayToWrite` read the store for themselves through `useGroup`. Without
 * chat in the build, or without a group id, another page takes its place.
 */
import { router } from 'expo-router'
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { KeyboardAvoidingView, StyleSheet, Text, View } from 'react-native'
import { ask, outcomeOf } from '@/server/answers'
import { CHAT_ENABLED } from '@/server/buildFlags'
import { isForbidden, isNotFound } from '@/server/meaning'
import type { SignedInUser } from '@/session/authSession'
import { LoadFailed } from '@/ui/loading/LoadFailed'
import { useQuestion } from '@/ui/loading/useLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { usePageInsets } from '@/ui/screen/insets'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { palette } from '@/ui/theme'
import { ReportSheet } from '../reports/ReportSheet'
import type { ReportTarget } from '../reports/reportRules'
import { ChatUnavailable } from './ChatUnavailable'
import { type ChatMessage, onlyCrewMessages } from './chatMessages'
import type { GroupMember } from './chatRecords'
import { groupOf, useChatStore } from './chatStore'
import { NoGroup } from './NoGroup'
import { InputBar } from './room/InputBar'
import { MessageList } from './room/MessageList'
import { ChatStrip, RoomBar } from './room/roomKit'
import { useChatRoom } from './room/useChatRoom'

/** The group of one event: its messages, and the input below them. */
export const ChatScreen = ({ groupId }: { groupId?: string }) =>
  CHAT_ENABLED ? <ChatScreenInner groupId={groupId} /> : <ChatUnavailable />

/**
 * The `key` makes a change of group build a new `ChatRoom`, so an open report or the set of
 * senders already asked for never passes from one group to the next.
 */
const ChatScreenInner = ({ groupId }: { groupId?: string }) => (
  <SignedInOnly notice="登录后可以看到你所在的活动群。" header={<PageTopBar title="活动群" home="messages" />}>
    {(user) => (groupId ? <ChatRoom key={groupId} user={user} groupId={groupId} /> : <NoGroup title="活动群" />)}
  </SignedInOnly>
)

/**
 * One shared array, so that `members` stays the same object between renders until the detail is
 * there. A new `[]` each time would hand the list a changed prop at every render.
 */
const NO_MEMBERS: GroupMember[] = []

function ChatRoom({ user, groupId }: { user: SignedInUser; groupId: string }) {
  const { messages, phase, failure, obstacle } = useChatRoom(user, groupId)
  useNewSenders(user, groupId, messages)
  const detail = useChatStore((state) => state.details[groupId])
  const crewOnly = useChatStore((state) => state.crewOnly[groupId] ?? false)
  const [reported, setReported] = useState<ReportTarget | null>(null)
  const members = detail?.members ?? NO_MEMBERS
  // The filter waits for the detail. With no members nobody counts as crew, and only the user's
  // own messages and the system's would be left, hiding the very ones that were asked for.
  const shown = crewOnly && detail ? onlyCrewMessages(messages, members) : messages

  // Depends on the group alone, so new messages don't give the list a new callback.
  const report = useCallback(
    ({ id, seq, text, fromUserId }: ChatMessage, name: string) =>
      setReported({
        type: 'chat_message',
        imGroupId: groupId,
        messageId: id,
        messageSeq: seq,
        content: text,
        reportedUserId: fromUserId,
        reportedName: name,
      }),
    [groupId],
  )

  // An empty list says nothing about the group until the phase is 'ready' without an obstacle;
  // before that `LoadFailed` stands in its place. The strip above the input needs that phase or
  // some messages, so a first load that fails is told in the list only.
  return (
    <Page>
      <Head groupId={groupId} isConnecting={phase === 'connecting'} />
      <MessageList
        messages={shown}
        members={members}
        onReport={report}
        empty={
          phase === 'ready' && !obstacle ? (
            <Text style={styles.hint}>{crewOnly ? '组织方还没有发消息。' : '还没有消息，打个招呼吧。'}</Text>
          ) : (
            <LoadFailed {...failure} />
          )
        }
      />
      <View style={styles.foot}>
        {obstacle && (phase === 'ready' || shown.length > 0) ? (
          <ChatStrip icon="refresh-outline" {...obstacle} />
        ) : null}
        <WayToWrite user={user} groupId={groupId} isReady={phase === 'ready'} />
      </View>
      <ReportSheet accessToken={user.accessToken} target={reported} onClose={() => setReported(null)} />
    </Page>
  )
}

/** Asks for the members when somebody new speaks: it may be the crew, whose words nobody must miss. */
function useNewSenders(user: SignedInUser, groupId: string, messages: readonly ChatMessage[]) {
  const members = useChatStore((state) => state.details[groupId]?.members)
  // A ref, because noting a sender must outlast renders but not cause one.
  const askedFor = useRef(new Set<string>())
  useEffect(() => {
    // Before the members are known every sender would look like a stranger.
    if (!members) return
    // With members A and B, a message from C leads to one question and puts C into `askedFor`. If
    // the answer still lacks C, the changed members run this effect again, but C is now known and
    // no second question follows. Without the ref this could go on without end.
    const known = new Set([...askedFor.current, ...members.map(({ userId }) => userId)])
    const strangers = messages.filter(
      ({ mine, kind, fromUserId }) => !mine && kind !== 'system' && !known.has(fromUserId),
    )
    if (strangers.length === 0) return
    // Once for each sender: those who have left the group stay unknown.
    for (const { fromUserId } of strangers) askedFor.current.add(fromUserId)
    void ask(groupOf(user, groupId)).catch(() => {})
  }, [user, groupId, messages, members])
}

/** A group as the user's list of groups has it, and with its members; each may come first. */
function useGroup(groupId: string) {
  // Undefined as long as the list of groups lacks this one, for example when the page is opened
  // before the list has come.
  const listed = useChatStore((state) => state.session.groups.find(({ imGroupId }) => imGroupId === groupId))
  const detail = useChatStore((state) => state.details[groupId])
  // The event may have been archived since either of them was asked for.
  return { listed, detail, isReadonly: Boolean(listed?.readonly || detail?.readonly) }
}

function Head({ groupId, isConnecting }: { groupId: string; isConnecting: boolean }) {
  const { listed, detail, isReadonly } = useGroup(groupId)
  const crewOnly = useChatStore((state) => state.crewOnly[groupId] ?? false)
  const { memberCount = 0 } = detail ?? listed ?? {}
  // Facts that don't hold are `false` and drop out before the join. An archived group of 12
  // without a listed label reads "活动群 · 12 人 · 已归档 · 只读"; a count of 0 means that it isn't known
  // yet and is left out.
  const facts = [listed?.kindLabel ?? '活动群', memberCount > 0 && `${memberCount} 人`, isReadonly && '已归档 · 只读']
  const openInfo = () => router.push({ pathname: '/chat-info', params: { groupId } })
  return (
    <>
      <RoomBar
        title={(listed ?? detail)?.name ?? '活动群'}
        subtitle={isConnecting ? '正在连接…' : facts.filter(Boolean).join(' · ')}
        onInfo={openInfo}
      />
      {detail?.announcement ? (
        <ChatStrip icon="megaphone-outline" label="群公告 · " text={detail.announcement} onPress={openInfo} />
      ) : null}
      {crewOnly ? <ChatStrip icon="funnel-outline" text="只看组织方消息 · 点这里去关" onPress={openInfo} /> : null}
    </>
  )
}

interface WayToWriteProps {
  user: SignedInUser
  groupId: string
  isReady: boolean
}

/** The input, or why the user can't write. */
function WayToWrite({ user, groupId, isReady }: WayToWriteProps) {
  const { detail, isReadonly } = useGroup(groupId)
  const question = groupOf(user, groupId)
  const { error: refusal } = useQuestion(question, '')
  // The hook above gives the words for the user, this the error itself, from which the kind of
  // failure is told.
  const { error } = outcomeOf(question)
  // Only these two refusals close the input. After another failure, such as a lost connection, the
  // user may still belong to the group.
  const isPutOut = isForbidden(error) || isNotFound(error)
  // Without the detail this is false, so the input is there until a mute is known. Those who
  // manage the group may write in spite of it.
  const isMuted = detail?.mutedAll === true && !detail.canManage
  // The first reason that holds is shown: somebody put out of an archived group reads the refusal,
  // not that the group is read-only.
  const reason =
    (isPutOut && refusal) ||
    (isReadonly && '活动已归档，群是只读的，可以看历史消息。') ||
    (isMuted && '活动负责人开了全员禁言，现在只有负责人能发消息。')
  return reason ? (
    <Text style={styles.closed}>{reason}</Text>
  ) : (
    <InputBar user={user} groupId={groupId} isReady={isReady} />
  )
}

function Page({ children }: { children: ReactNode }) {
  // The insets pad the outer view, so the padding for the keyboard is added inside them and
  // doesn't replace them.
  const { top, right, bottom, left } = usePageInsets()
  return (
    <View style={[styles.page, { paddingTop: top, paddingRight: right, paddingBottom: bottom, paddingLeft: left }]}>
      <KeyboardAvoidingView behavior="padding" style={styles.fill}>
        {children}
      </KeyboardAvoidingView>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: palette.bg },
  fill: { flex: 1 },
  hint: { fontSize: 14, lineHeight: 21, textAlign: 'center', color: palette.textMuted },
  foot: {
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  closed: { padding: 16, fontSize: 13, lineHeight: 20, textAlign: 'center', color: palette.textMuted },
})
