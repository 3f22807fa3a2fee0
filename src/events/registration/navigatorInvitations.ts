import { fieldsOf, isFields, listOf } from '@/server/readers'
import { registrationRequest } from './registrationRequest'

/** Another driver has named the user as the navigator of their car. */
export interface NavigatorInvitation {
  eventId: string
  eventName: string
  driverName: string
  bibNo: string | null
}

const asText = (value: unknown): string => String(value ?? '')

const invitationsOf = (answer: unknown): NavigatorInvitation[] =>
  listOf(fieldsOf(answer).invitations)
    .filter(isFields)
    .map(({ event_id, event_name, driver_name, bib_no }) => ({
      eventId: asText(event_id),
      eventName: asText(event_name),
      driverName: asText(driver_name),
      bibNo: asText(bib_no) || null,
    }))

/** Null after any failure, so that what is shown stays. */
export const fetchNavigatorInvitations = (token: string): Promise<NavigatorInvitation[] | null> =>
  registrationRequest('/mobile/me/navigator-invitations', { token, fallback: '' }).then(invitationsOf, () => null)

/** Gives the invitations that remain. */
export const decideNavigatorInvitation = async (
  token: string,
  eventId: string,
  decision: 'confirm' | 'decline',
): Promise<NavigatorInvitation[]> =>
  invitationsOf(
    await registrationRequest(`/mobile/events/${encodeURIComponent(eventId)}/navigator/${decision}`, {
      method: 'POST',
      token,
      fallback: '没有成功',
    }),
  )
