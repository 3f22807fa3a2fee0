/*
 * Keeps the users' stories in memory and imitates a writer who needs time. A story is stored
 * complete at once, and its status is worked out from the clock on every question, so there is no
 * timer to stop or wait for. Changes to the blocks of a stored story pass through one private
 * method that raises the version, which is how an edit based on an older state is noticed. The
 * first version and one backup are kept for going back.
 */
import { Refusal } from '../wire/answers'
import type { SentFile } from '../wire/forms'
import { jpegSize } from './jpegSize'
import type { WireBlock } from './storyWriter'

export interface StoredStoryPhoto {
  id: string
  file: SentFile
  width: number
  height: number
}

export interface StoredStory {
  id: string
  userId: string
  eventId: string | null
  journeyId: string | null
  stageId: string | null
  eventName: string
  scopeLabel: string
  style: string
  length: string
  clientRequestId: string
  createdAt: number
  updatedAt: number
  /** The writing takes until then. */
  readyAt: number
  /**
   * Set when the story is added, but it shows in the status only after readyAt has passed.
   */
  failure: string | null
  title: string
  socialCopy: string
  /**
   * Starts at 1 and rises with each replacement of the blocks. Adding a photo leaves it as it is.
   */
  version: number
  blocks: WireBlock[]
  /** As it was first written. */
  original: WireBlock[]
  /** The user's own version, after a return to the first one. */
  backup: WireBlock[] | null
  edited: boolean
  photos: StoredStoryPhoto[]
}

/**
 * What a caller has to supply; add fills in the omitted fields itself.
 */
export type NewStory = Omit<
  StoredStory,
  'id' | 'createdAt' | 'updatedAt' | 'readyAt' | 'failure' | 'version' | 'original' | 'backup' | 'edited'
>

export const DAILY_LIMIT = 5
const QUEUED_MS = 1000

/** The desk of the writer, who takes a few seconds for each story. */
export class Stories {
  private stories: StoredStory[] = []
  /**
   * Counts up even when stories are deleted, so an id isn't given out twice, as the length of the
   * list could cause.
   */
  private made = 0
  /** How long a story is written. */
  writingMs = 8000
  /** The next story comes to nothing, for this reason. */
  nextFailure: string | null = null

  list = (userId?: string): StoredStory[] =>
    this.stories.filter((story) => userId === undefined || story.userId === userId)

  /**
   * Another user's story is refused in the same way as one that doesn't exist.
   */
  get(userId: string, id = ''): StoredStory {
    const story = this.list(userId).find((one) => one.id === id)
    if (!story) throw new Refusal(404, '这篇故事不存在，可能已经删除了。')
    return story
  }

  find = (id: string): StoredStory | undefined => this.stories.find((story) => story.id === id)

  /**
   * The day is the last 24 hours, not a calendar day, and failed stories count too. As add doesn't
   * check the limit, the count may exceed it; the result then stays 0.
   */
  remainingToday = (userId: string): number =>
    Math.max(0, DAILY_LIMIT - this.list(userId).filter(({ createdAt }) => Date.now() - createdAt < 86_400_000).length)

  /**
   * With the usual 8000 ms, a story is queued until 1000 ms after its creation, then generating,
   * and from 8000 ms on it is ready or failed.
   */
  statusOf({ createdAt, readyAt, failure }: StoredStory, now = Date.now()): string {
    if (now < readyAt) return now < createdAt + QUEUED_MS ? 'queued' : 'generating'
    return failure ? 'failed' : 'ready'
  }

  /** A request that comes again is the same story. */
  asked = (userId: string, clientRequestId: string): StoredStory | undefined =>
    this.list(userId).find((story) => story.clientRequestId === clientRequestId)

  /**
   * An earlier createdAt makes a story that is already written. Both blocks and original start as
   * the same array, so blocks must be replaced as a whole and not changed in place.
   */
  add(story: NewStory, createdAt = Date.now()): StoredStory {
    this.made += 1
    const stored: StoredStory = {
      ...story,
      id: `story-${this.made}`,
      createdAt,
      updatedAt: createdAt,
      readyAt: createdAt + this.writingMs,
      failure: this.nextFailure,
      version: 1,
      original: story.blocks,
      backup: null,
      edited: false,
    }
    // A planned failure hits one story; the next one succeeds again.
    this.nextFailure = null
    this.stories.unshift(stored)
    return stored
  }

  /** Takes what the user changed; the facts of the fixed blocks stay the server's. */
  edit(story: StoredStory, version: number, sent: WireBlock[]): void {
    // The sender must have seen the latest state; otherwise the save would silently undo a change
    // from elsewhere.
    if (version !== story.version) throw new Refusal(409, '这篇故事刚在别处改过，请重新打开再改。')
    for (const { type, photo_id } of sent) {
      if (type === 'photo' && !story.photos.some(({ id }) => id === photo_id)) {
        throw new Refusal(422, `photo_id: the story has no photo ${photo_id}`)
      }
    }
    // A block that the user has newly added has no stored counterpart and starts from an empty
    // object.
    const fixed = (id: string) => story.blocks.find((block) => block.id === id) ?? {}
    const end = story.blocks.filter(({ type }) => type === 'brand_end')
    // Sent fields win over stored ones, and stored fields that weren't sent survive. Blocks left
    // out are gone, except the brand_end, which is put back last: cover, a, b, end with cover, b
    // sent becomes cover, b, end.
    this.replace(story, [...sent.map((block) => ({ ...fixed(block.id), ...trimmed(block) })), ...end])
    story.edited = true
  }

  /** The user's other phone puts a sentence into the latest story. */
  editElsewhere(text = '另一台手机上加的一句。'): void {
    const story = this.stories.find((one) => this.statusOf(one) === 'ready')
    if (!story) throw new Refusal(404, 'no story is written yet')
    const at = story.blocks.findIndex(({ type }) => type === 'paragraph')
    const added = { id: `elsewhere-${story.version}`, type: 'paragraph', text }
    // The version rises here too, so a save from a phone that still holds the old one gets the 409
    // of edit.
    this.replace(story, [...story.blocks.slice(0, at), added, ...story.blocks.slice(at)])
    story.edited = true
  }

  restore(story: StoredStory, target: 'ai' | 'backup'): void {
    if (target === 'ai') {
      if (!story.edited) throw new Refusal(409, '这篇故事没有改过。')
      // Must come before the replacement, which overwrites the user's blocks.
      story.backup = story.blocks
      this.replace(story, story.original)
      story.edited = false
      return
    }
    if (!story.backup) throw new Refusal(409, '没有可以恢复的修改。')
    // Afterwards the backup is used up and the story counts as edited, so going back to the first
    // version is possible again.
    this.replace(story, story.backup)
    story.backup = null
    story.edited = true
  }

  private replace(story: StoredStory, blocks: WireBlock[]): void {
    story.blocks = blocks
    story.version += 1
    story.updatedAt = Date.now()
  }

  /**
   * The photo belongs to the story from now on but appears in the text only when an edit sends a
   * block with its id.
   */
  addPhoto(story: StoredStory, file: SentFile): StoredStoryPhoto {
    const photo = photoOf(`${story.id}-photo-${story.photos.length + 1}`, file)
    story.photos.push(photo)
    return photo
  }

  delete({ id }: StoredStory): void {
    this.stories = this.stories.filter((story) => story.id !== id)
  }
}

/** As servers keep texts. */
const trimmed = (block: WireBlock): WireBlock =>
  Object.fromEntries(
    Object.entries(block).map(([name, value]) => [name, typeof value === 'string' ? value.trim() : value]),
  ) as WireBlock

export const photoOf = (id: string, file: SentFile): StoredStoryPhoto => ({ id, file, ...jpegSize(file.bytes) })
