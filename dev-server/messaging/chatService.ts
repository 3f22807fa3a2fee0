import { randomBytes } from 'node:crypto'
import { Refusal } from '../wire/answers'
import { demoMessages } from './demoMessages'
import type { Group, Groups } from './groups'

// A chat service of our own, for development and tests: a log of messages, and for each phone a request that waits
// until there is something new.

export interface Message {
  id: string
  groupId: string
  /** The number of the message in its group. */
  sequence: number
  from: string
  nick: string
  text: string
  /** In seconds. */
  time: number
}

interface Phone {
  userId: string
  /** Another phone of the same user has taken over, or its signature's time was up. */
  ended: false | 'taken over' | 'expired'
}

const PAGE = 15
const WAIT_MS = 20_000

export class ChatService {
  private readonly log: Message[] = []
  private readonly byGroup = new Map<string, Message[]>()
  private readonly phones = new Map<string, Phone>()
  /** By group and user: the number of the last message that was read. */
  private readonly read = new Map<string, number>()
  private readonly muted = new Set<string>()
  /** Grows whenever a list of conversations changes without a message. */
  private touched = 0
  private wake: ((call: Ring) => void)[] = []

  constructor(private readonly groups: Groups) {
    for (const message of demoMessages(Date.now())) this.say(message)
  }

  /** Anybody's message; the sender needs no phone. */
  say({ groupId, from, text, id, time = Date.now() }: Said): Message {
    const group = this.groups.get(groupId)
    const person = group && this.groups.memberOf(group, from)
    if (!person) throw new Refusal(404, 'not a member of the group')
    const messages = this.messagesOf(groupId)
    // A phone that didn't get the answer sends the same message again.
    const known = id && messages.findLast((message) => message.id === id)
    if (known) return known
    const sequence = messages.length + 1
    const message = {
      id: id ?? `${groupId}-${sequence}`,
      groupId,
      sequence,
      from,
      nick: person.nickname,
      text,
      time: Math.floor(time / 1000),
    }
    messages.push(message)
    this.log.push(message)
    this.ring()
    return message
  }

  messagesOf(groupId: string): Message[] {
    const messages = this.byGroup.get(groupId) ?? []
    this.byGroup.set(groupId, messages)
    return messages
  }

  /** Each user is connected with one phone at a time, as with the real service. */
  logIn(userId: string): string {
    this.takeOver(userId)
    const key = randomBytes(8).toString('hex')
    this.phones.set(key, { userId, ended: false })
    return key
  }

  /** As if the user had opened the chat on another phone. */
  takeOver(userId: string): void {
    this.end(userId, 'taken over')
  }

  /** The signatures that the user has so far are worth nothing any more. */
  expire(userId: string): void {
    this.groups.forgetSignatures(userId)
    this.end(userId, 'expired')
  }

  private end(userId: string, reason: 'taken over' | 'expired'): void {
    for (const phone of this.phones.values()) if (phone.userId === userId) phone.ended ||= reason
    this.ring()
  }

  logOut(key: string): void {
    this.phones.delete(key)
    this.ring()
  }

  isConnected = (userId: string): boolean =>
    [...this.phones.values()].some((phone) => phone.userId === userId && !phone.ended)

  userOf(key: string): string {
    const phone = this.phones.get(key)
    if (!phone || phone.ended) throw new Refusal(401, '消息服务已断开。')
    return phone.userId
  }

  /** What the phone has to be told since `after`: at once, or as soon as there is something, or nothing after a while. */
  async news(key: string, after: string) {
    const until = Date.now() + WAIT_MS
    const waits = () => this.cursor() === after && this.phones.get(key)?.ended === false
    while (waits() && Date.now() < until && !(await this.ringing()).isHangUp) {}
    const phone = this.phones.get(key)
    if (!phone || phone.ended) return { ended: phone?.ended || 'taken over' }
    const groups = new Set(this.groups.of(phone.userId).map(({ id }) => id))
    const messages = this.log.slice(Number.parseInt(after, 10)).filter(({ groupId }) => groups.has(groupId))
    return { cursor: this.cursor(), messages, conversations: this.conversationsOf(phone.userId) }
  }

  cursor = (): string => `${this.log.length}.${this.touched}`

  newest = (groupId: string): Message[] => this.page(groupId)

  /** The messages right before the one of that number. */
  page = (groupId: string, before = Number.POSITIVE_INFINITY): Message[] =>
    this.messagesOf(groupId)
      .slice(0, before - 1)
      .slice(-PAGE)

  send(key: string, { groupId, text, id }: { groupId: string; text: string; id: string }): Message {
    const from = this.userOf(key)
    const group = this.groupFor(from, groupId)
    const me = this.groups.memberOf(group, from)
    if (this.groups.isReadonly(group)) throw new Refusal(403, '活动已归档，群是只读的。')
    if (group.mutedAll && me?.role !== 'owner') throw new Refusal(403, '现在是全员禁言，只有活动负责人能发消息。')
    const message = this.say({ groupId, from, text, id })
    this.read.set(`${groupId} ${from}`, message.sequence)
    return message
  }

  groupFor(userId: string, groupId: string): Group {
    const group = this.groups.of(userId).find(({ id }) => id === groupId)
    if (!group) throw new Refusal(404, 'not a member of the group')
    return group
  }

  markRead(userId: string, groupId: string): void {
    this.read.set(`${groupId} ${userId}`, this.messagesOf(groupId).length)
    this.touch()
  }

  unreadOf(userId: string, groupId: string): number {
    const read = this.read.get(`${groupId} ${userId}`) ?? 0
    return this.messagesOf(groupId)
      .slice(read)
      .filter(({ from }) => from !== userId).length
  }

  mute(userId: string, groupId: string, muted: boolean): void {
    if (muted) this.muted.add(`${groupId} ${userId}`)
    else this.muted.delete(`${groupId} ${userId}`)
    this.touch()
  }

  conversationsOf(userId: string) {
    return this.groups
      .of(userId)
      .map(({ id }) => ({
        groupId: id,
        unread: this.unreadOf(userId, id),
        muted: this.muted.has(`${id} ${userId}`),
        last: this.messagesOf(id).at(-1) ?? null,
      }))
      .filter(({ last }) => last !== null)
  }

  /** Tells the phones that a list of conversations has changed. */
  touch(): void {
    this.touched += 1
    this.ring()
  }

  /** Answers all who wait, for a journey that ends its app. */
  hangUp(): void {
    this.ring({ isHangUp: true })
  }

  private ring(call: Ring = {}): void {
    const waiting = this.wake
    this.wake = []
    for (const go of waiting) go(call)
  }

  private ringing(): Promise<Ring> {
    return new Promise((resolve) => {
      const timer = setTimeout(() => resolve({}), WAIT_MS).unref()
      this.wake.push((call) => {
        clearTimeout(timer)
        resolve(call)
      })
    })
  }
}

interface Ring {
  isHangUp?: boolean
}

interface Said {
  groupId: string
  from: string
  text: string
  id?: string
  /** In ms. */
  time?: number
}
