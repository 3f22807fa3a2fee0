import { fetchMobile } from '@/server/mobileApi'
import { type Fields, fieldsOf, isFields, sentId, sentText } from '@/server/readers'

/** Also reads the event of a roadbook document, which doesn't tell whether it is a demonstration. */
export const parseEvent = (event: Fields) => ({
  eventId: sentId(event.event_id),
  name: sentText(event.name),
  slug: sentText(event.slug),
  location: sentText(event.location),
  coverImageUrl: (sentText(event.cover_image_url) as string | undefined) ?? null,
  status: sentText(event.status),
  memberRole: sentText(event.member_role),
  memberStatus: sentText(event.member_status),
  startTime: sentText(event.start_time),
  endTime: sentText(event.end_time),
})

/** An event that the signed-in user belongs to. */
export type MyEvent = ReturnType<typeof parseEvent> & { isDemo: boolean }

export const fetchMyEvents = (token: string): Promise<MyEvent[]> =>
  fetchMobile('/events', {
    token,
    fallback: '活动列表加载失败。',
    read: (json) => {
      const { events } = fieldsOf(json)
      return Array.isArray(events)
        ? events
            .filter(isFields)
            .map((event) => ({ ...parseEvent(event), isDemo: event.is_demo === true }))
            // Nothing can be asked about an event without an id.
            .filter(({ eventId }) => eventId)
        : null
    },
  })
