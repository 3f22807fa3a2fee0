/*
 * Fetches the public catalogue and single event pages, and turns the server's loosely typed JSON
 * into records with fixed fields. Both paths go through normalizePublicEvent, to which the detail
 * adds its own parts, so an event reads the same in the list and on its page. The normalizers
 * replace what is missing or unfit by '', 0, null or an empty list instead of throwing. The
 * fetchers therefore have to tell a failed answer from a usable one before they normalize it.
 */
import type { Question } from '@/server/answers'
import { AnswerError, apiRequest } from '@/server/apiRequest'
import { isNotFound } from '@/server/meaning'
import { fetchMobile } from '@/server/mobileApi'
import { fieldsOf, isFields, numberOrNull, oneOf, recordsOf, textOf, textOrNull } from '@/server/readers'
import type { SignedInUser } from '@/session/authSession'
import { normalizeRegistration, registrationMoments } from './registration/registration'

/**
 * Accepts numbers sent as text: '12' gives 12. Null and undefined count as 0, and so does 'many',
 * whose NaN is turned into null and then into 0.
 */
const asNumber = (value: unknown): number => numberOrNull(Number(value ?? 0)) ?? 0

export function normalizePublicEvent(value: unknown) {
  const event = fieldsOf(value)
  return {
    eventId: textOf(event.event_id),
    name: textOf(event.name),
    slug: textOf(event.slug),
    descriptionSummary: textOrNull(event.description_summary),
    coverImageUrl: textOrNull(event.cover_image_url),
    eventType: textOrNull(event.event_type),
    location: textOrNull(event.location),
    status: textOf(event.status),
    startTime: textOrNull(event.start_time),
    endTime: textOrNull(event.end_time),
    participantCount: asNumber(event.participant_count),
    registrationStartTime: textOrNull(event.registration_start_time),
    registrationEndTime: textOrNull(event.registration_end_time),
    participantLimit: numberOrNull(event.participant_limit),
    /** Names of places. */
    startLocation: textOrNull(event.start_location),
    endLocation: textOrNull(event.end_location),
    joinPolicy: textOrNull(event.join_policy),
    isDemo: event.is_demo === true,
  }
}

/** An event of the catalogue that everybody can see. */
export type PublicEvent = ReturnType<typeof normalizePublicEvent>

/**
 * Lists go through recordsOf, so a missing list becomes empty and entries that are no objects are
 * left out.
 */
export function normalizePublicEventDetail(value: unknown) {
  const event = fieldsOf(value)
  return {
    ...normalizePublicEvent(event),
    description: textOrNull(event.description),
    stages: recordsOf(event.stages).map((stage) => ({
      stageNo: asNumber(stage.stage_no),
      stageCode: textOrNull(stage.stage_code),
      stageName: textOf(stage.stage_name),
      stageDay: numberOrNull(stage.stage_day),
      startTime: textOrNull(stage.start_time),
      distanceKm: numberOrNull(stage.distance_km),
    })),
    groups: recordsOf(event.groups).map((group) => ({
      groupName: textOf(group.group_name),
      description: textOrNull(group.description),
    })),
    registration: normalizeRegistration(event.registration),
    introBlocks: recordsOf(event.intro_blocks).flatMap((block) => {
      // A type outside these three gives null, and the empty array makes flatMap drop the block,
      // so the page never meets a kind it doesn't know.
      const type = oneOf(block.type, ['text', 'heading', 'image'], null)
      if (!type) return []
      const { text, image_url, caption } = block
      return [{ type, text: textOrNull(text), imageUrl: textOrNull(image_url), caption: textOrNull(caption) }]
    }),
    notices: recordsOf(event.notices).map((notice) => ({
      title: textOf(notice.title),
      content: textOf(notice.content),
      pinned: Boolean(notice.pinned),
    })),
    organizer: parseOrganizer(event.organizer),
  }
}

export type PublicEventDetail = ReturnType<typeof normalizePublicEventDetail>

/**
 * The name decides whether there is an organizer at all: without one the result is null, even if a
 * phone or logo was sent.
 */
function parseOrganizer(value: unknown) {
  const organizer = fieldsOf(value)
  const name = textOrNull(organizer.name)
  if (!name) return null
  return {
    name,
    logoUrl: textOrNull(organizer.logo_url),
    intro: textOrNull(organizer.intro),
    phone: textOrNull(organizer.phone),
    wechat: textOrNull(organizer.wechat),
  }
}

export type Organizer = NonNullable<PublicEventDetail['organizer']>

export const fetchPublicEvents = (): Promise<PublicEvent[]> =>
  fetchMobile('/public-events', {
    fallback: '公开活动列表加载失败。',
    read: (json) => {
      const { events } = fieldsOf(json)
      // An answer without a list gives null, which keeps it apart from an empty catalogue, which
      // gives [].
      return Array.isArray(events) ? events.filter(isFields).map(normalizePublicEvent) : null
    },
  })

/** The public page of an event, with how the user stands to it. */
export const publicEventOf = (eventId: string, user: SignedInUser | null): Question<PublicEventDetail> => ({
  key: `event ${eventId}`,
  whose: user?.userId ?? null,
  // The token goes along because the answer depends on the user, which is also why `whose` carries
  // the user's id beside a key that names just the event.
  load: () => fetchPublicEventDetail(eventId, user?.accessToken),
  moments: registrationMoments,
})

/** With a token the detail tells how the user stands to the event. */
export async function fetchPublicEventDetail(eventId: string, token?: string | null): Promise<PublicEventDetail> {
  // Encoding keeps an id within one segment of the path: 'a/b' is sent as 'a%2Fb'.
  const answer = await apiRequest(`/api/v1/mobile/public-events/${encodeURIComponent(eventId)}`, {
    token,
    isForGuests: true,
  })
  // Must come before the check of `ok`: a 404 isn't ok either and would get the general message.
  if (isNotFound(answer)) throw new AnswerError('这场赛事不存在或还没公开。', answer.status)
  // A body that is no object counts as a failure too, since the normalizer would make an event
  // with an empty id of it.
  if (!answer.ok || !isFields(answer.json)) throw new AnswerError('赛事详情加载失败，请稍后重试。', answer.status)
  return normalizePublicEventDetail(answer.json)
}
