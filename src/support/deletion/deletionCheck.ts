import { errorText } from '@/server/apiRequest'
import { whenKnown, whenMade } from '@/server/confirmed'
import { appAlert } from '@/ui/dialogs/dialogs'
import { signOut } from '../signingOut/signOut'
import { cancelDeletion, formatDueDate, statusIf } from './accountDeletion'

/**
 * Asks a user whose account is about to be deleted, in one dialog, whether to keep it. A server that isn't reached is
 * asked again. Gives the function that ends it all, for when the user has signed out.
 */
export function checkDeletion(accessToken: string): () => void {
  let isOver = false
  let closeDialog = () => {}
  let stopLooking = () => {}

  function askToKeepAccount(dueAt: string | null, failure?: string) {
    const title = failure ? '撤销注销没有成功' : '账号正在注销中'
    const due = `你申请了注销，将于 ${formatDueDate(dueAt)} 正式注销。要撤销注销、继续使用吗？`
    closeDialog = appAlert(title, failure ? `${failure}\n${due}` : due, [
      { text: '退出', style: 'cancel', onPress: () => void leave(dueAt) },
      { text: '撤销注销', onPress: () => void keepAccount(dueAt) },
    ])
  }

  /** A user who stays after all, because something would be left behind, is asked once more. */
  async function leave(dueAt: string | null) {
    if (!(await signOut()) && !isOver) askToKeepAccount(dueAt)
  }

  /** An account that its owner chose to keep must not be deleted because the network failed for a moment. */
  async function keepAccount(dueAt: string | null) {
    stopLooking()
    try {
      await cancelDeletion(accessToken)
    } catch (error) {
      if (isOver) return
      askToKeepAccount(dueAt, errorText(error, '请稍后再试。'))
      stopLooking = whenMade(error, () => closeDialog())
    }
  }

  const stopAsking = whenKnown(statusIf(accessToken, 'pending'), ({ dueAt }) => askToKeepAccount(dueAt), 0)
  return () => {
    isOver = true
    stopAsking()
    stopLooking()
    closeDialog()
  }
}
