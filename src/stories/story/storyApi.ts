import { appendFile, type FilePlace } from '@/platform/storage/byteFiles'
import { confirmed, foundFor, sentAgain, sentFor } from '@/server/confirmed'
import { fetchMobile } from '@/server/mobileApi'
import { listOf } from '@/server/readers'
import { type StoryBlock, serializeStoryBlocks } from './blocks/storyBlocks'
import {
  parseStory,
  parseStoryExport,
  parseStoryOptions,
  parseStoryPhoto,
  parseStorySummary,
  type Story,
  type StoryExport,
  type StoryFormat,
  type StoryOptions,
  type StoryPhoto,
  type StorySummary,
} from './storyRecords'

/** A picture, or a file that the server still has to make, through a weak network. */
const LONG_TIMEOUT_MS = 120_000

const id = encodeURIComponent

/** An answer without a story in it must not take the place of one. */
function storyOf(json: unknown): Story | null {
  const story = parseStory(json)
  return story.id ? story : null
}

const OPTIONS_FAILED = '旅程故事暂时打不开，请稍后再试。'

export const fetchStoryOptions = (token: string, eventId: string): Promise<StoryOptions> =>
  fetchMobile(`/events/${id(eventId)}/story-options`, { token, fallback: OPTIONS_FAILED, read: parseStoryOptions })

export const fetchExploreStoryOptions = (token: string, journeyId: string): Promise<StoryOptions> =>
  fetchMobile(`/explore-journeys/${id(journeyId)}/story-options`, {
    token,
    fallback: OPTIONS_FAILED,
    read: parseStoryOptions,
  })

export interface StoryRequest {
  /** The story is about an event or an explore journey. */
  eventId?: string | null
  exploreJourneyId?: string | null
  /** Null for the whole event or journey. */
  stageId: string | null
  style: string
  length: string
  /** What the writer may be told. */
  options: { includeResult: boolean; includeRank: boolean; includeNodes: boolean; includePenalty: boolean }
  requirements: string
  /** The same for each try, so that one story comes of all. */
  clientRequestId: string
  journeyPhotoIds?: string[]
}

export async function createStory(token: string, request: StoryRequest): Promise<Story> {
  const body = {
    event_id: request.eventId ?? null,
    explore_journey_id: request.exploreJourneyId ?? null,
    stage_id: request.stageId,
    style: request.style,
    length: request.length,
    options: {
      include_result: request.options.includeResult,
      include_rank: request.options.includeRank,
      include_nodes: request.options.includeNodes,
      include_penalty: request.options.includePenalty,
    },
    requirements: request.requirements.trim() || null,
    client_request_id: request.clientRequestId,
    journey_photo_ids: request.journeyPhotoIds ?? [],
  }
  const create = () =>
    fetchMobile('/stories', { method: 'POST', token, fallback: '提交失败，请稍后再试。', read: storyOf, body })
  const making = { what: `story ${request.clientRequestId}`, content: body }
  // The server knows the request by its id, and gives the story that came of it first.
  return foundFor(making, await sentFor(making, () => sentAgain(create)))
}

export const fetchStories = (token: string, eventId: string | null = null): Promise<StorySummary[]> =>
  fetchMobile(eventId ? `/stories?event_id=${id(eventId)}` : '/stories', {
    token,
    fallback: '旅程故事加载失败，请稍后再试。',
    read: (json) =>
      listOf(json)
        .map(parseStorySummary)
        .filter((story) => story.id !== ''),
  })

export const fetchStory = (token: string, storyId: string): Promise<Story> =>
  fetchMobile(`/stories/${id(storyId)}`, { token, fallback: '这篇故事打不开，请稍后再试。', read: storyOf })

/** `version` is the one that was edited: the server refuses to write over another. */
export const saveStory = (token: string, storyId: string, version: number, blocks: StoryBlock[]): Promise<Story> =>
  fetchMobile(`/stories/${id(storyId)}`, {
    method: 'PATCH',
    token,
    body: { version, blocks: serializeStoryBlocks(blocks) },
    fallback: '保存失败，请稍后再试。',
    read: storyOf,
  })

/** "ai": as it was first written. "backup": the user's own version. */
export type RestoreTarget = 'ai' | 'backup'

export const restoreStory = (token: string, storyId: string, target: RestoreTarget): Promise<Story> =>
  fetchMobile(`/stories/${id(storyId)}/restore`, {
    method: 'POST',
    token,
    body: { target },
    fallback: '恢复失败，请稍后再试。',
    read: storyOf,
  })

export async function uploadStoryPhoto(
  token: string,
  storyId: string,
  file: FilePlace,
  signal?: AbortSignal,
): Promise<StoryPhoto> {
  const body = new FormData()
  await appendFile(body, 'file', file, { name: 'photo.jpg', type: 'image/jpeg' })
  return fetchMobile(`/stories/${id(storyId)}/photos`, {
    method: 'POST',
    token,
    body,
    timeoutMs: LONG_TIMEOUT_MS,
    signal,
    fallback: '图片上传失败，请重试。',
    read: (json) => {
      const photo = parseStoryPhoto(json)
      return photo.id ? photo : null
    },
  })
}

/** @public */
export const deleteStoryPhoto = (token: string, storyId: string, photoId: string): Promise<Story> =>
  fetchMobile(`/stories/${id(storyId)}/photos/${id(photoId)}`, {
    method: 'DELETE',
    token,
    fallback: '图片删除失败，请重试。',
    read: storyOf,
  })

export const exportStory = (
  token: string,
  storyId: string,
  format: StoryFormat,
  showName: boolean,
): Promise<StoryExport> =>
  sentAgain(() =>
    fetchMobile(`/stories/${id(storyId)}/exports`, {
      method: 'POST',
      token,
      body: { format, show_name: showName },
      timeoutMs: LONG_TIMEOUT_MS,
      fallback: '导出失败，请稍后再试。',
      read: (json) => {
        const made = parseStoryExport(json, format)
        return made.url ? made : null
      },
    }),
  )

export async function deleteStory(token: string, storyId: string): Promise<void> {
  const request = { method: 'DELETE', answerMayBeEmpty: true, fallback: '删除失败，请稍后再试。' } as const
  await confirmed(
    () => fetchMobile(`/stories/${id(storyId)}`, { token, ...request, read: () => true }),
    async () => (await fetchStories(token)).every((story) => story.id !== storyId) || null,
  )
}
