import { useEffect, useRef, useState } from 'react'
import { PrimaryButton } from '@/ui/screenKit'
import { FormSheet, FormSheetModal } from '@/ui/sheets/FormSheet'
import { useTask } from '@/ui/useTask'
import { InviteCodeInput } from './form/InviteCodeInput'
import { isInviteCode } from './inviteCode'
import { type InviteMatch, lookupInvite } from './registrationApi'

interface InviteLookupSheetProps {
  visible: boolean
  token: string
  onClose: () => void
  onFound: (match: InviteMatch, code: string) => void
}

const NOT_FOUND = '没有找到，请稍后重试。'

/** Finds what an invite code belongs to. The code and its error are still there at the next opening. */
export function InviteLookupSheet({ visible, token, onClose, onFound }: InviteLookupSheetProps) {
  const [code, setCode] = useState('')
  const { busy, error, run, clearError } = useTask(NOT_FOUND)

  const isShown = useRef(visible)
  useEffect(() => {
    isShown.current = visible
  }, [visible])

  const find = () =>
    run(async () => {
      const match = await lookupInvite(token, code)
      if (!match.id) throw new Error(NOT_FOUND)
      // A user who has closed the sheet meanwhile is doing something else.
      if (!isShown.current) return
      setCode('')
      onFound(match, code)
    })

  return (
    <FormSheetModal name="输入邀请码" visible={visible} onClose={onClose}>
      <FormSheet title="输入邀请码" subtitle="朋友约的活动，输入组织方给的 6 位邀请码找到它" onClose={onClose}>
        <InviteCodeInput code={code} onChange={setCode} error={error} clearError={clearError} />
        <PrimaryButton label={busy ? '查找中…' : '找到活动'} disabled={busy || !isInviteCode(code)} onPress={find} />
      </FormSheet>
    </FormSheetModal>
  )
}
