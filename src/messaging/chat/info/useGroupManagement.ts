/*
 * Runs the leader's actions on a group and keeps their outcome for the page. They all pass through
 * `manage`, which drops a new one while another runs. A save uses the announcement's form and the
 * rest use the plain task, so a failed save is told beside its draft. Each answer is a group
 * detail, which goes to the chat store.
 */
import { useState } from 'react'
import type { SignedInUser } from '@/session/authSession'
import { appAlert } from '@/ui/dialogs/dialogs'
import { useForm } from '@/ui/form/useForm'
import { useTask } from '@/ui/useTask'
import { type GroupAction, manageGroup } from '../chatApi'
import type { GroupDetail } from '../chatRecords'
import { useChatStore } from '../chatStore'
import { normalizeAnnouncement } from '../chatTexts'

const FAILED = '操作没有成功，请稍后再试。'

/** The leader of an event manages its group, one thing at a time. `onStart` is called before each. */
export function useGroupManagement({ userId, accessToken }: SignedInUser, groupId: string, onStart: () => void) {
  // Not reset when a run ends, so it counts only together with `isBusy`.
  const [action, setAction] = useState<GroupAction | null>(null)
  const task = useTask(FAILED)
  const { busy, error, clearError } = task
  const [notice, setNotice] = useState<string | null>(null)
  const announcement = useForm<{ text: string }>(`announcement ${groupId}`, FAILED)
  /** Null while nobody writes one. */
  const draft = announcement.typed.text ?? null
  const isBusy = busy || announcement.busy

  function manage(next: GroupAction, text?: string, done: (detail: GroupDetail) => void = () => {}) {
    if (isBusy) return
    onStart()
    setAction(next)
    setNotice(null)
    void (next === 'announcement' ? announcement : task).run(
      () => manageGroup(accessToken, groupId, next, text),
      (detail) => {
        const { userId: owner, setDetail } = useChatStore.getState()
        // Another user may own the store by the time the answer comes; the detail must not land
        // there.
        if (owner === userId) setDetail(detail)
        done(detail)
      },
    )
  }

  function saveAnnouncement(max: number) {
    if (draft === null) return
    const { text, error: refusal } = normalizeAnnouncement(draft, max)
    // Undefined is the refusal, and the draft stays open with its reason. An empty string is valid
    // and goes on to clear the announcement.
    if (text === undefined) return announcement.fail(refusal)
    manage('announcement', text, () => setNotice(text ? '群公告已更新，群里每个人都能看到。' : '群公告已清空。'))
  }

  function muteAll(on: boolean) {
    // Only silencing the group asks first; lifting it goes out at once.
    if (!on) return manage('unmute_all')
    appAlert('开启全员禁言？', '开启后只有你（活动负责人）能发消息，其他人只能看。发重要通知时用，之后记得关掉。', [
      { text: '取消', style: 'cancel' },
      { text: '开启禁言', onPress: () => manage('mute_all') },
    ])
  }

  const sync = () =>
    manage('sync', undefined, ({ joinedCount, memberCount }) =>
      setNotice(`已按名单同步：群里现在 ${joinedCount} / ${memberCount} 人。`),
    )

  /** For when something else is done: the outcome of the last action is told until then. */
  function forgetLast() {
    clearError()
    setNotice(null)
  }

  function write(text: string | null) {
    clearError()
    if (text === null) announcement.drop()
    else announcement.type({ text })
  }

  return {
    busy: isBusy ? action : null,
    error: draft === null ? error : announcement.error,
    notice,
    forgetLast,
    draft,
    write,
    saveAnnouncement,
    muteAll,
    sync,
  }
}
