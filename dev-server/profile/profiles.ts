/*
 * Keeps the nickname, bio and avatar of each account in memory and decides which changes are
 * allowed. A change is worked out on a copy and stored only once all checks have passed. Reading
 * joins the stored profile with the account and turns the avatar's codes into what the app needs
 * to show it.
 */
import type { Account } from '../accounts/accounts'
import { Refusal } from '../wire/answers'
import { EARNED, LIBRARY, type LibraryItem } from './avatarLibrary'
import { AVATAR_PARTS } from './avatarParts'

export type Avatar =
  | { kind: 'composed'; vehicle: string; terrain: string; palette: string }
  | { kind: 'library'; avatar_id: string }
  | { kind: 'none' }

interface Profile {
  nickname: string | null
  /**
   * Times in milliseconds, oldest first, since new ones are put at the end.
   */
  bio: string | null
  /** When the nickname was changed, apart from the first one. */
  changes: number[]
  avatar: Avatar
}

const CHANGES_ALLOWED = 3
/**
 * The window moves along: a change stops counting 30 days after it was made, not at the start of a
 * month.
 */
const CHANGES_WITHIN_MS = 30 * 86_400_000

/**
 * Shared by all accounts without an entry, so it must never be written to.
 */
const NEW_PROFILE: Profile = { nickname: null, bio: null, changes: [], avatar: { kind: 'none' } }

const LAYERS = ['vehicle', 'terrain', 'palette'] as const

/** Nicknames, signatures and avatars. */
export class Profiles {
  private profiles = new Map<string, Profile>([
    [
      'user-linyuan',
      {
        nickname: '老林在路上',
        bio: '沙子进过机油，心还在路上。',
        changes: [],
        avatar: { kind: 'composed', vehicle: 'offroad', terrain: 'dunes', palette: 'dusk' },
      },
    ],
  ])

  of(userId: string): Profile {
    return this.profiles.get(userId) ?? NEW_PROFILE
  }

  private recentChanges(profile: Profile): number[] {
    return profile.changes.filter((at) => Date.now() - at < CHANGES_WITHIN_MS)
  }

  change(userId: string, { nickname, bio, avatar }: { nickname?: string; bio?: string; avatar?: Avatar }): void {
    // A refusal further down throws before the copy is stored, so the old profile stays whole. The
    // copy is shallow: the list of changes has to be replaced, not pushed to.
    const next = { ...this.of(userId) }
    if (nickname !== undefined && nickname !== (next.nickname ?? '')) {
      // Only giving up an existing name counts. The first name is free, and so is a new one after
      // the name was cleared, as the clearing has been counted already.
      if (next.nickname !== null) {
        const recent = this.recentChanges(next)
        if (recent.length >= CHANGES_ALLOWED) throw new Refusal(409, '30 天内的改名次数已经用完。')
        // Changes older than the window are dropped here, so the list never grows beyond three.
        next.changes = [...recent, Date.now()]
      }
      next.nickname = nickname || null
    }
    if (bio !== undefined) next.bio = bio || null
    if (avatar) {
      this.checkChoice(userId, avatar)
      next.avatar = avatar
    }
    this.profiles.set(userId, next)
  }

  has(userId: string, item: LibraryItem): boolean {
    return item.unlockText === '' || (EARNED[userId] ?? []).includes(item.id)
  }

  /**
   * Throws if the choice isn't allowed: 422 for an unknown code, 403 for a locked one. The kind
   * 'none' has nothing to check.
   */
  private checkChoice(userId: string, avatar: Avatar): void {
    if (avatar.kind === 'composed') {
      for (const layer of LAYERS) {
        const part = AVATAR_PARTS[layer].find((one) => one.code === avatar[layer])
        if (!part) throw new Refusal(422, `body.avatar.${layer}: no such part: ${avatar[layer]}`)
        // The earned list isn't asked here: a part with an unlocking text is refused to every
        // account.
        if (part.unlock_text) throw new Refusal(403, `「${part.title}」还没有解锁。`)
      }
    } else if (avatar.kind === 'library') {
      const item = LIBRARY.find((one) => one.id === avatar.avatar_id)
      if (!item) throw new Refusal(422, `body.avatar.avatar_id: no such avatar: ${avatar.avatar_id}`)
      if (!this.has(userId, item)) throw new Refusal(403, `「${item.title}」还没有解锁。`)
    }
  }

  record(account: Account, origin: string) {
    const profile = this.of(account.id)
    const recent = this.recentChanges(profile)
    // With none left, the next change is possible when the oldest one leaves the window: after
    // changes on days 1, 5 and 20 that is day 31.
    const left = CHANGES_ALLOWED - recent.length
    return {
      avatar: avatarView(profile.avatar, origin),
      nickname: profile.nickname,
      display_nickname: profile.nickname ?? account.displayName,
      bio: profile.bio,
      real_name: account.password === null ? null : account.displayName,
      nickname_changes_left: left,
      nickname_next_change_at: left > 0 ? null : new Date((recent[0] ?? 0) + CHANGES_WITHIN_MS).toISOString(),
    }
  }
}

/**
 * The word between the dots is the size that the picture route reads from the name.
 */
export const pictureAddresses = (id: string, origin: string) => ({
  thumb_url: `${origin}/media/${id}.small.png`,
  large_url: `${origin}/media/${id}.large.png`,
})

/**
 * Gives null both for no avatar and for a library id that isn't in the list.
 */
function avatarView(avatar: Avatar, origin: string) {
  if (avatar.kind === 'composed') {
    // The payload goes along with each code, so the app can draw the avatar without fetching the
    // options.
    const composed = LAYERS.map((layer) => {
      const part = AVATAR_PARTS[layer].find((one) => one.code === avatar[layer])
      return [layer, { code: part?.code, payload: part?.payload }]
    })
    return { kind: 'composed', composed: Object.fromEntries(composed) }
  }
  const item = avatar.kind === 'library' && LIBRARY.find((one) => one.id === avatar.avatar_id)
  if (!item) return null
  const { id, title, rarity } = item
  return { kind: 'library', library: { id, code: id, title, rarity, ...pictureAddresses(id, origin) } }
}
