import { useState } from 'react'
import { askAgain } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import type { SignedInUser } from '@/session/authSession'
import { appAlert } from '@/ui/dialogs/dialogs'
import { type GroupAction, manageGroup } from '../chatApi'
import type { GroupDetail } from '../chatRecords'
import { useChatStore } from '../chatStore'
import { normalizeAnnouncement } from '../chatTexts'

/** What the leader of an event does with its group, one thing at a time. */
export function useGroupManagement({ userId, accessToken }: SignedInUser, groupId: string) {
  const [busy, setBusy] = useState<GroupAction | null>(null)
  const [error, setError] = useState<string | null>(null)
  const [notice, setNotice] = useState<string | null>(null)
  /** Of the announcement; null while nobody writes one. */
  const [draft, setDraft] = useState<string | null>(null)

  /** Gives the group as it is then; null after a failure. */
  async function manage(action: GroupAction, text?: string): Promise<GroupDetail | null> {
    if (busy) return null
    setBusy(action)
    setError(null)
    setNotice(null)
    try {
      const detail = await manageGroup(accessToken, groupId, action, text)
      const { userId: owner, setDetail } = useChatStore.getState()
      if (owner === userId) setDetail(detail)
      void askAgain()
      return detail
    } catch (failure) {
      setError(errorText(failure, '操作没有成功，请稍后再试。'))
      return null
    } finally {
      setBusy(null)
    }
  }

  async function saveAnnouncement(max: number) {
    if (draft === null || busy) return
    const { text, error: refusal } = normalizeAnnouncement(draft, max)
    if (text === undefined) {
      setError(refusal)
      return
    }
    if (!(await manage('announcement', text))) return
    // What was typed meanwhile stays open.
    setDraft((typed) => (typed === draft ? null : typed))
    setNotice(text ? '群公告已更新，群里每个人都能看到。' : '群公告已清空。')
  }

  function muteAll(on: boolean) {
    if (!on) {
      void manage('unmute_all')
      return
    }
    appAlert('开启全员禁言？', '开启后只有你（活动负责人）能发消息，其他人只能看。发重要通知时用，之后记得关掉。', [
      { text: '取消', style: 'cancel' },
      { text: '开启禁言', onPress: () => void manage('mute_all') },
    ])
  }

  async function sync() {
    const detail = await manage('sync')
    if (detail) setNotice(`已按名单同步：群里现在 ${detail.joinedCount} / ${detail.memberCount} 人。`)
  }

  function write(text: string | null) {
    setError(null)
    setDraft(text)
  }

  return { busy, error, setError, notice, draft, write, saveAnnouncement, muteAll, sync }
}
