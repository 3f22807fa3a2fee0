/*
 * Keeps the contributed routes in memory and guards the steps of their review. A contribution
 * starts as pending; the operator can ask for more, adopt or reject it, and its user can change or
 * withdraw it while it is open. The checks for this share one test of openness, which also counts
 * towards the limit per user. Callers get the stored objects themselves, not copies.
 */
import { DAY_MS } from '../events/catalogue'
import type { Point } from '../events/route'
import { type DemoRoute, ROUTES } from '../explore/catalogue'
import { Refusal } from '../wire/answers'

export type LngLat = [lng: number, lat: number]

/** What the app sends of a contribution. */
export interface SentRoute {
  intended_use: 'explore' | 'race'
  source: 'journey' | 'places' | 'file'
  source_ref: string | null
  name: string
  transport_mode: string
  region: string
  duration_minutes: number | null
  difficulty: string
  seasons: string[]
  tagline: string
  highlights: string[]
  description: string
  notice: string
  places: { name: string; lng: number; lat: number; note: string }[]
  line: LngLat[]
  /**
   * Set when the route came as a file; the line may then be empty.
   */
  source_file: { key: string; name: string; size: number } | null
  photos: { key: string; thumb_key: string; width: number | null; height: number | null }[]
  author_name: string
  agreed: boolean
}

export type Decision = 'needs_info' | 'adopted' | 'rejected'

export interface Contribution {
  id: string
  userId: string
  route: SentRoute
  status: 'pending' | 'withdrawn' | Decision
  note: string | null
  /** The explore route that came of it. */
  routeId: string | null
  /**
   * In milliseconds, like reviewedAt; the routes turn both into ISO strings.
   */
  submittedAt: number
  reviewedAt: number | null
}

export const MAX_OPEN = 5

const NOTES: Record<Decision, string | null> = {
  needs_info: '路线很好！请补两张沿途的照片，再写一下哪里能停车。',
  adopted: null,
  rejected: '这条路线已经有人分享过了。',
}

/**
 * The one place where the order is swapped from Point to LngLat. Both are pairs of numbers, so the
 * compiler can't tell a mix-up.
 */
export const lngLat = ([lat, lng]: Point): LngLat => [lng, lat]

const demoRoute = ({ name, mode, line, minutes, tagline, highlights }: DemoRoute): SentRoute => ({
  intended_use: 'explore',
  source: 'journey',
  source_ref: 'track:old',
  name,
  transport_mode: mode,
  region: '敦煌',
  duration_minutes: minutes,
  difficulty: 'easy',
  seasons: ['autumn'],
  tagline,
  highlights,
  description: '',
  notice: '',
  places: [],
  line: line.map(lngLat),
  source_file: null,
  photos: [],
  author_name: '沙州老周',
  agreed: true,
})

/** The routes that users offer, newest first. */
export class Contributions {
  private contributions: Contribution[] = []
  private made = 0

  constructor() {
    // One adopted contribution is there from the start, so that the adopted state can be seen:
    // sent 40 days ago and reviewed 38 days ago. Without a route that has a contributor the list
    // starts empty.
    const ride = ROUTES.find(({ contributor }) => contributor)
    if (!ride) return
    const old = this.add('user-linyuan', demoRoute(ride), Date.now() - 40 * DAY_MS)
    Object.assign(old, { status: 'adopted', routeId: ride.id, reviewedAt: old.submittedAt + 2 * DAY_MS })
  }

  list = (userId?: string): Contribution[] =>
    this.contributions.filter((one) => userId === undefined || one.userId === userId)

  /**
   * Contributions that need more information still count; withdrawn, adopted and rejected ones
   * don't.
   */
  openOf = (userId: string): number => this.list(userId).filter(isOpen).length

  get(id = '', userId?: string): Contribution {
    // Without a userId the search covers everybody's contributions, which is what the operator's
    // decision needs.
    const contribution = this.list(userId).find((one) => one.id === id)
    if (!contribution) throw new Refusal(404, '这条投稿不存在。')
    return contribution
  }

  submit(userId: string, route: SentRoute): Contribution {
    // With 5 open the sixth is refused, until one of them is decided or withdrawn. The demo
    // contribution goes through add and skips this check.
    if (this.openOf(userId) >= MAX_OPEN) throw new Refusal(409, `同时最多 ${MAX_OPEN} 条在审核。`)
    return this.add(userId, route, Date.now())
  }

  private add(userId: string, route: SentRoute, submittedAt: number): Contribution {
    this.made += 1
    const id = `contribution-${this.made}`
    const status = 'pending' as const
    const added: Contribution = {
      id,
      userId,
      route,
      status,
      note: null,
      routeId: null,
      submittedAt,
      reviewedAt: null,
    }
    // Adding at the front is what keeps the list newest first; nothing sorts it later.
    this.contributions.unshift(added)
    return added
  }

  /** Sent again, it waits for another review. */
  change(contribution: Contribution, route: SentRoute): void {
    if (!isOpen(contribution)) throw new Refusal(409, '这条投稿已经审完，不能再改了。')
    // The operator's note goes, as it was about the former route. The id, the submission time and
    // the place in the list stay.
    Object.assign(contribution, { route, status: 'pending', note: null })
  }

  withdraw(contribution: Contribution): void {
    if (!isOpen(contribution)) throw new Refusal(409, '这条投稿已经审完，不能撤回。')
    contribution.status = 'withdrawn'
  }

  decide(id: string, decision: Decision): void {
    const contribution = this.get(id)
    if (!isOpen(contribution)) throw new Refusal(409, 'not under review')
    // After needs_info the contribution is still open and can be decided again; adopted and
    // rejected are final. Adopting leaves routeId as it is.
    Object.assign(contribution, { status: decision, note: NOTES[decision], reviewedAt: Date.now() })
  }
}

export const isOpen = ({ status }: Contribution): boolean => status === 'pending' || status === 'needs_info'
