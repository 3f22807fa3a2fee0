import { fetchMobile } from '@/server/mobileApi'
import { type Fields, fieldsOf, isFields } from '@/server/readers'

/** Also reads the event of a roadbook document, which doesn't tell whether it is a demonstration. */
export const parseEvent = (event: Fields) => ({
  eventId: event.event_id as string,
  name: event.name as string,
  slug: event.slug as string,
  location: event.location as string,
  coverImageUrl: (event.cover_image_url as string | undefined) ?? null,
  status: event.status as string,
  memberRole: event.member_role as string,
  memberStatus: event.member_status as string,
  startTime: event.start_time as string,
  endTime: event.end_time as string,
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
        ? events.filter(isFields).map((event) => ({ ...parseEvent(event), isDemo: event.is_demo === true }))
        : null
    },
  })
