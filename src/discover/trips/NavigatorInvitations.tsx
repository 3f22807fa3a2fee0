import { useState } from 'react'
import { StyleSheet, Text } from 'react-native'
import { decideNavigatorInvitation, fetchNavigatorInvitations } from '@/events/registration/navigatorInvitations'
import { askAgain } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import type { SignedInUser } from '@/session/authSession'
import { appAlert } from '@/ui/dialogs/dialogs'
import { useLoaded } from '@/ui/loading/useLoaded'
import { InfoRow, Panel, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'

/** Drivers have named the user as the navigator of their car, who has to agree to it. */
export function NavigatorInvitations({ user: { userId, accessToken } }: { user: SignedInUser }) {
  const { data: invitations } = useLoaded(
    `navigator-invitations ${userId}`,
    () => fetchNavigatorInvitations(accessToken),
    '',
  )
  const [isBusy, setBusy] = useState(false)

  async function decide(eventId: string, decision: 'confirm' | 'decline') {
    if (isBusy) return
    setBusy(true)
    try {
      await decideNavigatorInvitation(accessToken, eventId, decision)
    } catch (error) {
      appAlert('没有成功', errorText(error, '请检查网络后重试'))
    } finally {
      // Who has said yes takes part, or waits for the organiser together with the driver.
      await askAgain()
      setBusy(false)
    }
  }

  return (invitations ?? []).map(({ eventId, eventName, driverName, bibNo }) => (
    <Panel key={eventId} title="你被登记为领航员" icon="people-outline">
      <InfoRow label="活动" value={eventName} />
      <InfoRow label="车手" value={bibNo ? `${driverName} · ${bibNo} 号` : driverName} />
      <Text style={styles.note}>
        确认后可以看路书、发车时间，比赛时打开路书记录轨迹。你的轨迹用来给这台车做备份，不单独排名。
      </Text>
      <PrimaryButton
        label="确认，我是这台车的领航员"
        disabled={isBusy}
        onPress={() => void decide(eventId, 'confirm')}
      />
      <SecondaryButton label="不是我" disabled={isBusy} onPress={() => void decide(eventId, 'decline')} />
    </Panel>
  ))
}

const styles = StyleSheet.create({
  note: { fontSize: 13, lineHeight: 20, color: palette.textSoft },
})
