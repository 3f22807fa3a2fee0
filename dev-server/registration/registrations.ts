import type { Account } from '../accounts/accounts'
import type { DemoEvent } from '../events/catalogue'
import type { DemoActivity } from '../explore/catalogue'
import { Refusal } from '../wire/answers'
import { type OrganiserForm, RACE_FORMS, USUAL_FORM } from './raceForms'

/** What opens what: six characters for each. */
const INVITES = new Map([
  ['K7QM2X', 'event-badain'],
  ['STAR26', 'activity-stars'],
])

export interface RegistrationEntry {
  userId: string
  /** An event or an activity. */
  targetId: string
  status: 'pending' | 'rejected'
  submittedAt: number
  /** For a navigator: the driver of the car, about which the organiser decides. */
  driverId?: string
}

interface Invitation {
  eventId: string
  driverId: string
  navigatorPhone: string
}

/** Two people in one car, which is the driver's. */
interface CarCrew {
  eventId: string
  driverId: string
  navigatorId: string
}

export type SavedProfile = Record<string, string | null>

const WRONG_CODES_ALLOWED = 5

/** The registrations of all users, the profiles that they have saved for them, and the navigators whom they named. */
export class Registrations {
  private entries: RegistrationEntry[] = []
  private invitations: Invitation[] = []
  private crews: CarCrew[] = []
  private wrongCodes = new Map<string, number>()
  private profiles = new Map<string, SavedProfile>([
    [
      'user-linyuan',
      {
        real_name: '林远',
        id_no: '620982199004121234',
        emergency_name: '林秀兰',
        emergency_phone: '13900001111',
        vehicle_type: '燃油越野车',
        vehicle_model: '坦克 300',
        plate_no: '甘F·8A216',
        navigator: null,
        navigator_phone: null,
        team_name: '沙州四驱队',
      },
    ],
  ])

  /** What the organisers ask for, who may change it at any time. */
  readonly forms: Record<string, OrganiserForm> = structuredClone(RACE_FORMS)

  formOf = (eventId: string): OrganiserForm => this.forms[eventId] ?? USUAL_FORM

  list = () => this.entries

  of = (userId: string | undefined, targetId: string): RegistrationEntry | undefined =>
    this.entries.find((entry) => entry.userId === userId && entry.targetId === targetId)

  pendingOf = (userId: string): RegistrationEntry[] =>
    this.entries.filter((entry) => entry.userId === userId && entry.status === 'pending')

  profileOf = (userId: string): SavedProfile => this.profiles.get(userId) ?? {}

  saveProfile(userId: string, profile: SavedProfile): void {
    this.profiles.set(userId, { ...this.profileOf(userId), ...profile })
  }

  /** What a code opens, for a user who doesn't try one after another. */
  opened(user: Account, code: string | null): string | undefined {
    const target = INVITES.get(code ?? '')
    if (target) return target
    const wrong = (this.wrongCodes.get(user.id) ?? 0) + 1
    this.wrongCodes.set(user.id, wrong)
    if (wrong > WRONG_CODES_ALLOWED) throw new Refusal(429, '试的次数太多，请过一会儿再来。')
    return undefined
  }

  checkInvite(user: Account, code: string | null, targetId: string): void {
    if (this.opened(user, code) !== targetId) throw new Refusal(403, '邀请码不对，请向组织方确认。')
  }

  /** Joins at once, or waits for the organiser. */
  add(userId: string, target: DemoEvent | DemoActivity, needsApproval: boolean): void {
    if (this.of(userId, target.id) || target.members.includes(userId)) throw new Refusal(409, '你已经报过名了。')
    if (needsApproval) this.entries.push({ userId, targetId: target.id, status: 'pending', submittedAt: Date.now() })
    else target.members.push(userId)
  }

  cancel(userId: string, targetId: string): void {
    const entry = this.of(userId, targetId)
    if (entry?.status !== 'pending') throw new Refusal(409, '这个报名已经不能取消了。')
    const gone = this.carOf(entry)
    this.entries = this.entries.filter((one) => !gone.includes(one))
    this.dissolve(entry)
  }

  /** The entries that stand or fall with this one: a driver's takes the navigator's along. */
  private carOf = (entry: RegistrationEntry): RegistrationEntry[] => [
    entry,
    ...this.entries.filter(({ targetId, driverId }) => targetId === entry.targetId && driverId === entry.userId),
  ]

  private dissolve({ userId, targetId }: RegistrationEntry): void {
    this.invitations = this.invitations.filter((one) => one.driverId !== userId || one.eventId !== targetId)
    this.crews = this.crews.filter(
      (one) => one.eventId !== targetId || ![one.driverId, one.navigatorId].includes(userId),
    )
  }

  /** Gives everybody whom the decision concerns. */
  decide(entry: RegistrationEntry, target: DemoEvent | DemoActivity, isApproved: boolean): string[] {
    const decided = this.carOf(entry)
    if (isApproved) {
      this.entries = this.entries.filter((one) => !decided.includes(one))
      for (const { userId } of decided) target.members.push(userId)
    } else {
      for (const one of decided) one.status = 'rejected'
      this.dissolve(entry)
    }
    return decided.map(({ userId }) => userId)
  }

  nameNavigator(eventId: string, driverId: string, navigatorPhone: string): void {
    this.invitations.push({ eventId, driverId, navigatorPhone })
  }

  invitationsFor = (user: Account): Invitation[] =>
    this.invitations.filter(({ navigatorPhone }) => navigatorPhone === user.phone)

  /** A navigator who accepts takes part at once, or waits for the organiser with the driver. */
  answerInvitation(user: Account, event: DemoEvent, accepts: boolean): void {
    const invitation = this.invitationsFor(user).find((one) => one.eventId === event.id)
    if (!invitation) throw new Refusal(404, '这个邀请已经不在了。')
    this.invitations = this.invitations.filter((one) => one !== invitation)
    if (!accepts) return
    const { driverId } = invitation
    this.crews.push({ eventId: event.id, driverId, navigatorId: user.id })
    const waiting = this.of(driverId, event.id)
    if (waiting) this.entries.push({ ...waiting, userId: user.id, driverId })
    else if (!event.members.includes(user.id)) event.members.push(user.id)
  }

  /** The driver of the car in which a user takes part: mostly the user. */
  driverOf = (eventId: string, userId: string): string =>
    this.crews.find((one) => one.eventId === eventId && one.navigatorId === userId)?.driverId ?? userId
}
