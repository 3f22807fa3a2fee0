import { StyleSheet, Text } from 'react-native'
import { decideNavigatorInvitation, loadNavigatorInvitations } from '@/events/registration/navigatorInvitations'
import type { SignedInUser } from '@/session/authSession'
import { useLoaded } from '@/ui/loading/useLoaded'
import { useTold } from '@/ui/loading/useTold'
import { InfoRow, Panel, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { useTask } from '@/ui/useTask'

interface NavigatorInvitationsProps {
  user: SignedInUser
  /** Only those to this event. */
  to?: string
}

/** Drivers have named the user as the navigator of their car, who has to agree to it. */
export function NavigatorInvitations({ user: { accessToken }, to }: NavigatorInvitationsProps) {
  const { data } = useLoaded('navigator-invitations', () => loadNavigatorInvitations(accessToken), '')
  const [invitations, showLeft] = useTold(data)
  const { busy, run } = useTask('请检查网络后重试', '没有成功')

  const decide = (eventId: string, decision: 'confirm' | 'decline') =>
    void run(() => decideNavigatorInvitation(accessToken, eventId, decision), showLeft)

  const shown = invitations?.filter(({ eventId }) => to === undefined || eventId === to)
  return shown?.map(({ eventId, eventName, driverName, bibNo }) => (
    <Panel key={eventId} title="你被登记为领航员" icon="people-outline">
      <InfoRow label="活动" value={eventName} />
      <InfoRow label="车手" value={bibNo ? `${driverName} · ${bibNo} 号` : driverName} />
      <Text style={styles.note}>
        确认后可以看路书、发车时间，比赛时打开路书记录轨迹。你的轨迹用来给这台车做备份，不单独排名。
      </Text>
      <PrimaryButton label="确认，我是这台车的领航员" disabled={busy} onPress={() => decide(eventId, 'confirm')} />
      <SecondaryButton label="不是我" disabled={busy} onPress={() => decide(eventId, 'decline')} />
    </Panel>
  ))
}

const styles = StyleSheet.create({
  note: { fontSize: 13, lineHeight: 20, color: palette.textSoft },
})
