/*
 * Keeps the chat groups in memory, one for an event, under an id built from the event's id. The
 * people are put together when a group is created; `enter` later adds a user who has joined the
 * event since and marks them as present. The groups handed out are the stored objects, so changes
 * made by callers last until the group is created anew. Signatures are kept apart from the groups
 * and tie a random text to a user.
 */
import { randomBytes } from 'node:crypto'
import type { Account, Accounts } from '../accounts/accounts'
import type { DemoEvent } from '../events/catalogue'
import type { Events } from '../events/events'
import { Refusal } from '../wire/answers'
import { type Person, peopleOf } from './people'

export interface Group {
  id: string
  eventId: string
  name: string
  people: Person[]
  announcement: string
  mutedAll: boolean
}

export const ANNOUNCEMENT_MAX = 45

const OWNER = 'user-admin'
const OVER = ['finished', 'archived']

/** The groups of the events, and who may come into the chat service. */
export class Groups {
  private readonly groups = new Map<string, Group>()
  /**
   * From signature to user id, so one user can hold several at once.
   */
  private readonly signatures = new Map<string, string>()

  /**
   * Accounts and events must be filled before this runs: `create` reads both, and throws when an
   * event isn't there.
   */
  constructor(private readonly state: { accounts: Accounts; events: Events }) {
    this.create('event-yadan', '在雅丹营地发车拱门发车，请提前 5 分钟排队。')
    this.create('event-tengger')
  }

  /**
   * A second call for the same event replaces its group. The owner is left out of the members,
   * because `peopleOf` puts them first and they would otherwise appear twice.
   */
  create(eventId: string, announcement = ''): Group {
    const event = this.event(eventId)
    const members = this.state.accounts
      .list()
      .filter((account) => account.id !== OWNER && this.state.events.takesPart(account, event))
      .map(({ id }) => id)
    const group = {
      id: `@TGS#${eventId}`,
      eventId,
      name: event.name,
      people: peopleOf(eventId, { owner: OWNER, members }),
      announcement,
      mutedAll: false,
    }
    this.groups.set(group.id, group)
    return group
  }

  /** For when everybody who takes part may have changed. */
  renew(eventId: string): void {
    // The old announcement is read before `create` replaces the group, and without an old group
    // the default applies. Nothing else is carried over: muting is off again, and the `joined`
    // marks start afresh.
    this.create(eventId, this.groups.get(`@TGS#${eventId}`)?.announcement)
  }

  event(eventId: string): DemoEvent {
    const event = this.state.events.get(eventId)
    if (!event) throw new Refusal(404, '没有这场活动。')
    return event
  }

  get(id: string): Group | undefined {
    return this.groups.get(id)
  }

  of(userId: string): Group[] {
    return [...this.groups.values()].filter((group) => this.memberOf(group, userId))
  }

  memberOf = (group: Group, userId: string): Person | undefined =>
    group.people.find((person) => person.userId === userId)

  /** With the member; a refusal for everybody else. */
  forMember(id: string, { id: userId }: Account): { group: Group; me: Person } {
    const group = this.groups.get(id)
    const me = group && this.memberOf(group, userId)
    // An unknown group and one without the user get the same answer.
    if (!group || !me) throw new Refusal(404, '你不在这个群里。')
    return { group, me }
  }

  isReadonly = (group: Group): boolean => OVER.includes(this.event(group.eventId).status)

  /** Adds the user to the groups of the events that they have joined since. */
  enter(account: Account): Group[] {
    // Skips groups that the user is already in, so opening the messages again adds nobody twice.
    for (const group of this.groups.values()) {
      if (this.memberOf(group, account.id) || !this.state.events.takesPart(account, this.event(group.eventId))) continue
      const { id, displayName } = account
      const person = { userId: id, nickname: displayName, role: 'member' as const, roleLabel: '参与者' }
      // Not joined yet, because the loop below marks old and new members alike.
      group.people.push({ ...person, serviceRole: null, joined: false })
    }
    const groups = this.of(account.id)
    for (const group of groups) {
      const person = this.memberOf(group, account.id)
      if (person) person.joined = true
    }
    return groups
  }

  /** Events that a user leads and that still lack a group. */
  creatableFor({ id }: Account): DemoEvent[] {
    // Only the owner leads an event without a group, and the list is empty once that group exists.
    const led = id === OWNER ? this.state.events.get('event-qilian') : undefined
    return led && !this.groups.has(`@TGS#${led.id}`) ? [led] : []
  }

  /**
   * Earlier signatures of the user stay valid beside the new one until `forgetSignatures` removes
   * them all.
   */
  sign(userId: string): string {
    const signature = `sig-${randomBytes(8).toString('hex')}`
    this.signatures.set(signature, userId)
    return signature
  }

  forgetSignatures(userId: string): void {
    for (const [signature, owner] of this.signatures) if (owner === userId) this.signatures.delete(signature)
  }

  /**
   * An unknown signature gives undefined, which matches no user id.
   */
  isSignedFor = (signature: string, userId: string): boolean => this.signatures.get(signature) === userId
}
