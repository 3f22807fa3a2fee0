import { type JsonFile, jsonFile } from '@/platform/jsonFile'
import { fieldsOf, listOf } from '@/server/readers'
import type { StoryBlock } from './storyBlocks'

/** What the user is making of a story. */
export interface StoryEdit {
  /** The version that was changed. */
  version: number
  /** Its blocks. */
  before: StoryBlock[]
  blocks: StoryBlock[]
  /** Sent without hearing whether they arrived. */
  unconfirmed: StoryBlock[][]
}

function parseEdit(value: unknown): StoryEdit | null {
  const { version, before, blocks, unconfirmed } = fieldsOf(value)
  if (typeof version !== 'number' || !Array.isArray(before) || !Array.isArray(blocks)) return null
  return { version, before, blocks, unconfirmed: listOf(unconfirmed).filter(Array.isArray) }
}

const safe = (id: string) => id.replace(/[^A-Za-z0-9_.-]/g, '')

/** Unsaved changes outlast a kill of the app. */
export const keptEdit = (userId: string, storyId: string): JsonFile<StoryEdit> =>
  jsonFile(`ranvik-story-edit-${safe(userId)}-${safe(storyId)}.json`, parseEdit, { hasCopies: true })
