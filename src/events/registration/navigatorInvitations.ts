/*
 * Reads the user's navigator invitations and answers them. The list and the reply to a decision go
 * through one parser, so callers get the same shape from both. A decision is handed to `confirmed`
 * as a pair: the POST, and a fresh look at the list that gives null unless it bears the decision
 * out.
 */
import { confirmed } from '@/server/confirmed'
import { fieldsOf, recordsOf, textOf } from '@/server/readers'
import { standingIf } from './registrationApi'
import { registrationRequest } from './registrationRequest'

const invitationsOf = (answer: unknown) =>
  recordsOf(fieldsOf(answer).invitations).map(({ event_id, event_name, driver_name, bib_no }) => ({
    eventId: textOf(event_id),
    eventName: textOf(event_name),
    driverName: textOf(driver_name),
    bibNo: textOf(bib_no) || null,
  }))

/** Another driver has named the user as the navigator of their car. */
export type NavigatorInvitation = ReturnType<typeof invitationsOf>[number]

/**
 * Rejects on a failure, and the look below relies on that: an empty list in its place would make a
 * decline pass for done.
 */
export const loadNavigatorInvitations = async (token: string): Promise<NavigatorInvitation[]> =>
  invitationsOf(await registrationRequest('/mobile/me/navigator-invitations', { token, fallback: '邀请加载失败。' }))

/** Null after a failure. */
export const fetchNavigatorInvitations = (token: string): Promise<NavigatorInvitation[] | null> =>
  loadNavigatorInvitations(token).catch(() => null)

/** Gives the invitations that remain. */
export const decideNavigatorInvitation = (
  token: string,
  eventId: string,
  decision: 'confirm' | 'decline',
): Promise<NavigatorInvitation[]> =>
  confirmed(
    async () =>
      invitationsOf(
        await registrationRequest(`/mobile/events/${encodeURIComponent(eventId)}/navigator/${decision}`, {
          method: 'POST',
          token,
          fallback: '没有成功',
        }),
      ),
    async () => {
      const left = await loadNavigatorInvitations(token)
      if (left.some((invitation) => invitation.eventId === eventId)) return null
      // The driver may have taken it back instead.
      const isDecided = decision === 'decline' || (await standingIf(true, { kind: 'race', id: eventId, token }))
      // A decline is proved by the invitation being gone; a confirmation also needs the user to be
      // pending or joined in the race.
      return isDecided ? left : null
    },
  )
