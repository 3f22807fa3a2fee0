import { listFiles } from '@/platform/storage/files'
import { jsonFile } from '@/platform/storage/jsonFile'
import { plainId } from '@/platform/storage/plainId'
import { fieldsOf, isFields, listOf } from '@/server/readers'
import type { StoryBlock } from './blocks/storyBlocks'
import type { Story } from './storyRecords'

/** What the user is making of a story. */
export interface StoryEdit {
  /** The version that was changed. */
  version: number
  /** The blocks of that version. */
  before: StoryBlock[]
  blocks: StoryBlock[]
  /** What was sent without hearing whether it arrived. */
  unconfirmed: StoryBlock[][]
}

interface KeptEdit {
  edit: StoryEdit
  /** The story as it was last seen, to go on without network. */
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

const placeOf = (userId: string, storyId: string) => `ranvik-story-edit-${plainId(userId)}-${plainId(storyId)}.json`

const editFile = (place: string) => jsonFile(place, parseKept, { hasCopies: true })

/** Unsaved changes outlast a kill of the app. */
export function keptEdit(userId: string, storyId: string) {
  const file = editFile(placeOf(userId, storyId))
  return {
    load: file.load,
    remove: file.remove,
    save: ({ edit, story }: KeptEdit) => file.saveText(() => JSON.stringify({ ...edit, story })),
  }
}

const COPY = /-copy-\d\.json$/

/** The stories that the phone keeps changes of, as they were last seen. */
export async function storiesWithKeptEdits(userId: string): Promise<Story[]> {
  const [beginning = ''] = placeOf(userId, '').split('.json')
  const places = (await listFiles('')).filter(
    (name) => name.startsWith(beginning) && name.endsWith('.json') && !COPY.test(name),
  )
  const stories = await Promise.all(places.map(async (place) => (await editFile(place).load())?.story ?? null))
  // The id of another user may begin with this one's.
  return stories.filter((story, at) => story !== null && places[at] === placeOf(userId, story.id)) as Story[]
}
