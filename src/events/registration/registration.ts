import { isFields, numberOrNull, textOrNull } from '@/server/readers'
import { timeOf } from '@/ui/texts/localTime'

/** Whether it is for a race event or for an activity of the explore routes, which have an API of their own. */
export type RegistrationKind = 'race' | 'explore'

export function normalizeRegistration(value: unknown) {
  if (!isFields(value) || typeof value.state !== 'string') return null
  return {
    /** Such as "open", "full", "pending" or "joined"; states that this version doesn't know stay as sent. */
    state: value.state,
    approvalRequired: value.approval_required === true,
    inviteRequired: value.invite_required === true,
    registrationStartTime: textOrNull(value.registration_start_time),
    registrationEndTime: textOrNull(value.registration_end_time),
    participantLimit: numberOrNull(value.participant_limit),
    /** How many have registered. */
    taken: numberOrNull(value.taken) ?? 0,
    memberStatus: textOrNull(value.member_status),
    submittedAt: textOrNull(value.submitted_at),
  }
}

/** How the user stands to a race event or an activity, as the server sees it. */
export type Registration = NonNullable<ReturnType<typeof normalizeRegistration>>

export const isTakingPart = ({ state }: Registration): boolean => state === 'pending' || state === 'joined'

interface WithRegistration {
  registration: Registration | null
  startTime: string | null
  endTime: string | null
}

/** When a page with a registration changes by itself. */
export const registrationMoments = ({ registration, startTime, endTime }: WithRegistration): (number | null)[] =>
  [registration?.registrationStartTime, registration?.registrationEndTime, startTime, endTime].map(timeOf)
