/*
 * Shows one chat group to a signed-in user: its card, its members, the user's own switches, and
 * then either the management rows or a row to report it. Three checks come first, in this order:
 * the build flag, the sign-in and the group id. `Info` takes the detail from the chat store, where
 * useGroupManagement also puts the server's answers, so the page follows both the first load and
 * each later action. Muting and management run as separate tasks but share one outcome, so each
 * clears what the other last told.
 */
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { CHAT_ENABLED } from '@/server/buildFlags'
import type { SignedInUser } from '@/session/authSession'
import { openStageHub } from '@/stage/openStageHub'
import { EventCover } from '@/ui/covers'
import { ErrorText } from '@/ui/ErrorText'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useQuestion } from '@/ui/loading/useLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { SwitchRow } from '@/ui/SwitchRow'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, Panel, palette, SectionTitle } from '@/ui/screenKit'
import { ListGroup, ListRow, listStyles } from '@/ui/settingsKit'
import { useTask } from '@/ui/useTask'
import { ReportSheet } from '../../reports/ReportSheet'
import type { ReportTarget } from '../../reports/reportRules'
import { ChatUnavailable } from '../ChatUnavailable'
import { type GroupDetail, splitMembers } from '../chatRecords'
import { groupOf, useChatStore } from '../chatStore'
import { NoGroup } from '../NoGroup'
import { setGroupMuted } from '../service/chatService'
import { AnnouncementDialog } from './AnnouncementDialog'
import { MemberGroup } from './MemberGroup'
import { useGroupManagement } from './useGroupManagement'

/** A row that leads on: as in all lists, under the name that it has here. @public */
export const LinkRow = ListRow

/**
 * Used twice, as the header of the sign-in check and inside `Info`, so both states of the page
 * have the same bar.
 */
const Bar = () => <PageTopBar title="群信息" home="messages" />

/** What a group is, who is in it, and what the user can do about it. */
export const ChatInfoScreen = ({ groupId }: { groupId?: string }) =>
  CHAT_ENABLED ? <ChatInfoScreenInner groupId={groupId} /> : <ChatUnavailable />

/**
 * The key makes a change of group build a new `Info`. Without it the report target and the last
 * notice of one group would stay on the page of the next.
 */
const ChatInfoScreenInner = ({ groupId }: { groupId?: string }) => (
  <SignedInOnly notice="登录后可以看到你所在的活动群。" header={<Bar />}>
    {(user) => (groupId ? <Info key={groupId} user={user} groupId={groupId} /> : <NoGroup title="群信息" />)}
  </SignedInOnly>
)

/**
 * Once the store has a detail, the page stays: a load that fails then only puts its error above
 * the content. `NotLoaded` takes the place of the content while there is no detail at all.
 */
function Info({ user, groupId }: { user: SignedInUser; groupId: string }) {
  const loaded = useQuestion(groupOf(user, groupId), '群信息加载失败，请稍后再试。')
  const detail = useChatStore((state) => state.details[groupId])
  const muting = useTask('设置没有成功，请稍后再试。')
  // `muting.clearError` is passed as `onStart`, so a management action wipes the error of an
  // earlier mute. The other direction is `forgetLast`, called before a mute.
  const management = useGroupManagement(user, groupId, muting.clearError)
  // With a draft open, `error` belongs to the announcement and is shown in the dialog. `outcome`
  // gets null for that time, so that the page behind doesn't tell it too.
  const { error, notice, draft, write, busy } = management
  const [reported, setReported] = useState<ReportTarget | null>(null)

  // The service is told first; `noteMuted` is the second callback of `muting.run` and writes the
  // new value to the store once this has gone through.
  async function mute(on: boolean) {
    const { connected, takeBack } = useChatStore.getState()
    // Read from the store at the moment of the tap, not from the last render. Without a connection
    // it is taken back first, and awaited, as the setting goes out through the chat service.
    if (!connected) await takeBack(user)
    await setGroupMuted(groupId, on)
  }

  return (
    <AppScreen
      compactTop
      compactBottom
      hideAuthButton
      outcome={{ error: draft === null ? (error ?? muting.error) : null, done: notice }}
    >
      <Bar />
      {detail ? (
        <>
          {loaded.error ? <ErrorText text={loaded.error} /> : null}
          <GroupCard detail={detail} />
          <Members detail={detail} />
          <PersonalRows
            detail={detail}
            mute={(on) => {
              // `outcome` prefers the management error to the one from muting, so an old one left
              // standing would hide that this mute has failed.
              management.forgetLast()
              void muting.run(
                () => mute(on),
                () => useChatStore.getState().noteMuted(groupId, on),
              )
            }}
          />
          {detail.canManage ? (
            <ManagementRows detail={detail} {...management} />
          ) : (
            <ListGroup>
              <LinkRow
                label="举报这个群"
                danger
                onPress={() => setReported({ type: 'chat_group', imGroupId: groupId, groupName: detail.name })}
              />
            </ListGroup>
          )}
          {draft === null ? null : (
            <AnnouncementDialog
              draft={draft}
              onChange={write}
              max={detail.announcementMax}
              error={error}
              saving={busy === 'announcement'}
              onSave={() => management.saveAnnouncement(detail.announcementMax)}
              onCancel={() => write(null)}
            />
          )}
        </>
      ) : (
        <NotLoaded {...loaded} waiting="正在加载…" />
      )}
      <ReportSheet accessToken={user.accessToken} target={reported} onClose={() => setReported(null)} />
    </AppScreen>
  )
}

/**
 * The announcement has three cases: a text is shown and can be selected, an empty one becomes a
 * hint for those who can manage the group, and for others the place stays empty.
 */
function GroupCard({ detail }: { detail: GroupDetail }) {
  const { name, kindLabel, memberCount, announcement, canManage, readonly, eventId } = detail
  // Looked up among the workbench's events. If the event isn't there the result is undefined, and
  // `EventCover` has only its fallback index to go by.
  const cover = useWorkbenchStore(({ events }) => events.find((event) => event.eventId === eventId)?.coverImageUrl)
  return (
    <Panel>
      <View style={styles.head}>
        <EventCover coverImageUrl={cover} fallbackIndex={0} style={styles.cover} />
        <View style={styles.texts}>
          <Text numberOfLines={2} style={styles.name}>
            {name}
          </Text>
          <Text style={styles.muted}>{`${kindLabel} · ${memberCount} 人 · 按报名名单自动加入`}</Text>
        </View>
      </View>
      {announcement ? (
        <View style={styles.announcement}>
          <Text style={styles.announcementLabel}>群公告</Text>
          <Text selectable style={styles.announcementText}>
            {announcement}
          </Text>
        </View>
      ) : canManage ? (
        <Text style={styles.muted}>还没有群公告。发车时间、集合地点这类所有人都要知道的事，写在公告里。</Text>
      ) : null}
      {readonly ? <Text style={styles.muted}>活动已归档，群是只读的。</Text> : null}
    </Panel>
  )
}

function Members({ detail: { members, memberCount, joinedCount } }: { detail: GroupDetail }) {
  // Either part may be empty. `MemberGroup` draws nothing for an empty list, so the divider is
  // drawn only when both parts have someone.
  const { crew, participants } = splitMembers(members)
  // Those on the list who haven't joined yet: 30 members of whom 27 joined give 3, and the note
  // gains its second sentence. At 0 that sentence is left out.
  const pending = memberCount - joinedCount
  return (
    <>
      <SectionTitle title="群成员" note={`共 ${memberCount} 人`} />
      <Panel>
        <MemberGroup title="活动负责人 · 工作人员" members={crew} />
        {crew.length > 0 && participants.length > 0 ? <View style={styles.divider} /> : null}
        <MemberGroup title="参与者" members={participants} />
      </Panel>
      <Text style={listStyles.note}>
        群里显示昵称和头像，不显示报名姓名和手机号。成员按报名名单自动维护，退出活动会自动移出群。
        {pending > 0
          ? `\n有 ${pending} 人还没进群（头像发灰的）：他们打开 App 的「消息」后会自动进来，在那之前收不到群消息。`
          : ''}
      </Text>
    </>
  )
}

/**
 * The two switches take different ways: a mute goes up to `Info`, since it needs the service and
 * may fail, while the crew filter is set directly in the chat store.
 */
function PersonalRows({ detail, mute }: { detail: GroupDetail; mute: (on: boolean) => void }) {
  const { imGroupId, eventId } = detail
  // The conversation's own value wins, then the `muted` record, for a group without a conversation
  // in the store, then false. It has to be `??`: with `||`, a conversation that says false would
  // lose to a true in `muted`.
  const isMuted = useChatStore(
    ({ conversations, muted }) => conversations[imGroupId]?.muted ?? muted[imGroupId] ?? false,
  )
  const crewOnly = useChatStore((state) => state.crewOnly[imGroupId] ?? false)
  const { setCrewOnly } = useChatStore.getState()

  return (
    <ListGroup>
      <SwitchRow label="消息免打扰" detail="照常收消息，但不显示未读数" value={isMuted} onChange={mute} />
      <SwitchRow
        label="只看组织方消息"
        detail="只显示活动负责人、工作人员和自己发的"
        value={crewOnly}
        onChange={(on) => setCrewOnly(imGroupId, on)}
      />
      {eventId ? <LinkRow label="查看活动与我的赛段" onPress={() => openStageHub(eventId)} /> : null}
    </ListGroup>
  )
}

/**
 * Taken from the hook's return type, so a changed signature there shows up here as a type error.
 */
type ManagementRowsProps = { detail: GroupDetail } & Pick<
  ReturnType<typeof useGroupManagement>,
  'busy' | 'write' | 'muteAll' | 'sync'
>

/**
 * The switch shows `detail.mutedAll`, so it moves only when a new detail reaches the store;
 * calling off the question in `muteAll` leaves it as it was. Any action under way disables it,
 * while the link rows can still be pressed: `manage` drops a sync then, but the dialog opens. It
 * opens with the present announcement as its draft, and an empty string opens it too, since only
 * null means closed.
 */
const ManagementRows = ({ detail, busy, write, muteAll, sync }: ManagementRowsProps) => (
  <ListGroup title="群管理 · 你是活动负责人">
    <LinkRow
      label={detail.announcement ? '修改群公告' : '发布群公告'}
      value={busy === 'announcement' ? '正在保存…' : undefined}
      onPress={() => write(detail.announcement)}
    />
    <SwitchRow
      label="全员禁言"
      detail="开启后只有活动负责人能发消息"
      value={detail.mutedAll}
      disabled={busy !== null}
      onChange={muteAll}
    />
    <LinkRow
      label="按名单同步成员"
      detail={busy === 'sync' ? '正在同步…' : '把名单上还没进群的人拉进来，把不在名单上的移出去'}
      onPress={sync}
    />
  </ListGroup>
)

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  cover: { width: 64, height: 64, borderRadius: 14 },
  texts: { flex: 1, gap: 4 },
  name: { fontSize: 17, lineHeight: 24, fontWeight: '800', color: palette.text },
  muted: { fontSize: 12.5, lineHeight: 19, color: palette.textMuted },
  announcement: { gap: 4, padding: 12, borderRadius: 12, backgroundColor: palette.surfaceRaised },
  announcementLabel: { fontSize: 12, lineHeight: 17, fontWeight: '700', color: palette.warningText },
  announcementText: { fontSize: 14, lineHeight: 21, color: palette.text },
  divider: { height: StyleSheet.hairlineWidth, backgroundColor: palette.border },
})
