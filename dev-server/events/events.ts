import type { Account } from '../accounts/accounts'
import { signedIn } from '../routes'

export interface DemoEvent {
  id: string
  name: string
  slug: string
  location: string
  cover: string
  status: string
  startTime: number
  endTime: number
  isDemo: boolean
}

const MINUTE_MS = 60_000
const DAY_MS = 24 * 60 * MINUTE_MS

/** A server that runs for days sets the demo event's start anew, but not under somebody who is driving. */
const DEMO_LASTS_MS = 12 * 60 * MINUTE_MS

/** The next full five minutes that are at least ten away: time enough to sign in and look around. */
const soon = (now: number) => Math.ceil((now + 10 * MINUTE_MS) / (5 * MINUTE_MS)) * 5 * MINUTE_MS

const at = (now: number, days: number, hour: number) =>
  Math.floor((now + 8 * 60 * MINUTE_MS) / DAY_MS + days) * DAY_MS + (hour - 8) * 60 * MINUTE_MS

export class Events {
  private events: DemoEvent[]

  constructor(now = Date.now()) {
    this.events = [
      {
        id: 'event-yadan',
        name: '雅丹魔鬼城穿越体验赛',
        slug: 'yadan-demo',
        location: '甘肃 · 敦煌',
        cover: 'cover-yadan',
        status: 'published',
        startTime: soon(now),
        endTime: soon(now) + 2 * DAY_MS,
        isDemo: true,
      },
      {
        id: 'event-qilian',
        name: '祁连山高原探索拉力',
        slug: 'qilian-rally',
        location: '青海 · 祁连',
        cover: 'cover-qilian',
        status: 'registration_open',
        startTime: at(now, 12, 8),
        endTime: at(now, 15, 18),
        isDemo: false,
      },
    ]
  }

  get(id: string): DemoEvent | undefined {
    return this.events.find((event) => event.id === id)
  }

  /** Everybody takes part in the demo event; only the first demo account has registered for the other one. */
  of(user: Account, now = Date.now()): DemoEvent[] {
    for (const event of this.events) {
      if (event.isDemo && now - event.startTime > DEMO_LASTS_MS) {
        event.startTime = soon(now)
        event.endTime = event.startTime + 2 * DAY_MS
      }
    }
    return this.events.filter((event) => event.isDemo || this.mayPreview(user) || this.isRegistered(user.id, event))
  }

  /** Registrations that are open or running; they block the deletion of an account. */
  registrationsOf(userId: string): DemoEvent[] {
    return this.events.filter((event) => !event.isDemo && this.isRegistered(userId, event))
  }

  /** From then on the server takes nothing more for the event. */
  archive(id: string): void {
    const event = this.get(id)
    if (event) event.status = 'archived'
  }

  mayPreview = (user: Account) => user.role === 'platform_admin'

  private isRegistered = (userId: string, event: DemoEvent) =>
    event.id === 'event-qilian' && userId === 'user-linyuan' && event.status !== 'archived'
}

export const eventRoutes = [
  signedIn('GET /api/v1/mobile/events', {}, ({ state, user, origin }) => ({
    events: state.events.of(user).map((event) => ({
      event_id: event.id,
      name: event.name,
      slug: event.slug,
      location: event.location,
      cover_image_url: `${origin}/media/${event.cover}.png`,
      status: event.status,
      member_role: state.events.mayPreview(user) ? 'platform_admin' : 'participant',
      member_status: 'active',
      start_time: new Date(event.startTime).toISOString(),
      end_time: new Date(event.endTime).toISOString(),
      is_demo: event.isDemo,
    })),
  })),
]
