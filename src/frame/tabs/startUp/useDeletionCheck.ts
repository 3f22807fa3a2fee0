import { useEffect } from 'react'
import { cancelDeletion, fetchDeletionStatus, formatDueDate } from '@/accounts/deletion/accountDeletion'
import { signOut } from '@/accounts/signOut'
import { usePrivacyStore } from '@/consent/privacyStore'
import { errorText } from '@/server/apiRequest'
import { useAuthStore } from '@/session/authStore'
import { appAlert } from '@/ui/dialogs/dialogs'

const sessionNow = () => useAuthStore.getState().session

/** Whose account is about to be deleted is asked on every sign-in whether to keep it. */
export function useDeletionCheck(): void {
  const accessToken = useAuthStore((state) => state.session?.accessToken)

  useEffect(() => {
    if (!accessToken || usePrivacyStore.getState().status !== 'agreed') return
    fetchDeletionStatus(accessToken).then(
      ({ status, dueAt }) => {
        if (status === 'pending' && sessionNow()?.accessToken === accessToken) askToKeepAccount(dueAt)
      },
      () => {},
    )
  }, [accessToken])
}

function askToKeepAccount(dueAt: string | null, failure?: string) {
  const title = failure ? '撤销注销没有成功' : '账号正在注销中'
  const due = `你申请了注销，将于 ${formatDueDate(dueAt)} 正式注销。要撤销注销、继续使用吗？`
  appAlert(title, failure ? `${failure}\n${due}` : due, [
    { text: '退出', style: 'cancel', onPress: () => void signOut() },
    { text: '撤销注销', onPress: () => void keepAccount(dueAt) },
  ])
}

/** An account that its owner chose to keep must not be deleted because the network failed for a moment. */
async function keepAccount(dueAt: string | null) {
  const session = sessionNow()
  if (!session) return
  try {
    await cancelDeletion(session.accessToken)
  } catch (error) {
    const stillSignedIn = sessionNow()?.user.id === session.user.id
    if (stillSignedIn) askToKeepAccount(dueAt, errorText(error, '请稍后再试。'))
  }
}
