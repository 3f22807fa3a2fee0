import { jsonFile } from '@/platform/storage/jsonFile'
import { fieldsOf, isFields, listOf } from '@/server/readers'
import type { StoryBlock } from './blocks/storyBlocks'
import type { Story } from './storyRecords'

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

interface KeptEdit {
  edit: StoryEdit
  /** As it was last seen, to go on without network. */
  story: Story | null
}

function parseKept(value: unknown): KeptEdit | null {
  const { version, before, blocks, unconfirmed, story } = fieldsOf(value)
  if (typeof version !== 'number' || !Array.isArray(before) || !Array.isArray(blocks)) return null
  return {
    edit: { version, before, blocks, unconfirmed: listOf(unconfirmed).filter(Array.isArray) },
    story: isFields(story) && story.id ? (story as unknown as Story) : null,
  }
}

const safe = (id: string) => id.replace(/[^A-Za-z0-9_.-]/g, '')

/** Unsaved changes outlast a kill of the app. */
export function keptEdit(userId: string, storyId: string) {
  const file = jsonFile(`ranvik-story-edit-${safe(userId)}-${safe(storyId)}.json`, parseKept, { hasCopies: true })
  return {
    load: file.load,
    remove: file.remove,
    save: ({ edit, story }: KeptEdit) => file.saveText(() => JSON.stringify({ ...edit, story })),
  }
}
