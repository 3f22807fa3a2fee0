/*
 * Shows a card for each invitation to be a car's navigator, with buttons to confirm or decline.
 * The cards come from the loaded list until a decision brings a newer one, which `showLeft` puts
 * in its place. Confirming first reads the list afresh and compares the driver with the one on the
 * card, while declining is sent straight away.
 */
import { StyleSheet, Text } from 'react-native'
import {
  decideNavigatorInvitation,
  fetchNavigatorInvitations,
  loadNavigatorInvitations,
  type NavigatorInvitation,
} from '@/events/registration/navigatorInvitations'
import { standingIf } from '@/events/registration/registrationApi'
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
  // One task serves the whole list, so the buttons of the other cards are disabled too while a
  // decision is under way.
  const { busy, run } = useTask('请检查网络后重试', '没有成功')

  /** Sent is the event alone. By now the driver may have withdrawn, and another one may have named the user. */
  async function confirm({ eventId, driverName }: NavigatorInvitation) {
    // Null means that the list couldn't be read. The check below is then skipped, and the
    // confirmation is sent all the same.
    const now = await fetchNavigatorInvitations(accessToken)
    const latest = now?.find((one) => one.eventId === eventId)
    // Holds both when the invitation is gone, as `latest` is then undefined, and when another
    // driver has made one for the same event.
    if (now && latest?.driverName !== driverName) {
      // An earlier try may have arrived.
      if (!latest && (await standingIf(true, { kind: 'race', id: eventId, token: accessToken }))) return now
      // Brings the cards up to date before the error is thrown, so that the user sees what has
      // changed along with the message.
      showLeft(now)
      throw new Error('邀请有变化，请看过再确认。')
    }
    return decideNavigatorInvitation(accessToken, eventId, 'confirm')
  }
  const decline = ({ eventId }: NavigatorInvitation) => decideNavigatorInvitation(accessToken, eventId, 'decline')

  // Without `to` the invitations to all events are shown. Before a list is there, this is
  // undefined and nothing is drawn.
  const shown = invitations?.filter(({ eventId }) => to === undefined || eventId === to)
  return shown?.map((invitation) => {
    const { eventId, eventName, driverName, bibNo } = invitation
    return (
      <Panel key={eventId} title="你被登记为领航员" icon="people-outline">
        <InfoRow label="活动" value={eventName} />
        <InfoRow label="车手" value={bibNo ? `${driverName} · ${bibNo} 号` : driverName} />
        <Text style={styles.note}>
          确认后可以看路书、发车时间，比赛时打开路书记录轨迹。你的轨迹用来给这台车做备份，不单独排名。
        </Text>
        <PrimaryButton
          label="确认，我是这台车的领航员"
          disabled={busy}
          onPress={() => void run(() => confirm(invitation), showLeft)}
        />
        <SecondaryButton label="不是我" disabled={busy} onPress={() => void run(() => decline(invitation), showLeft)} />
      </Panel>
    )
  })
}

const styles = StyleSheet.create({
  note: { fontSize: 13, lineHeight: 20, color: palette.textSoft },
})
