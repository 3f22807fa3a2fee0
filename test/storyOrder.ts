import type { StoryRequest } from '@/stories/story/storyApi'

/** The order of a story about 林远's first stage, whose results have to be out. */
export const STORY_ORDER: StoryRequest = {
  eventId: 'event-yadan',
  stageId: 'stage-yadan-1',
  style: '纪实',
  length: '中',
  options: { includeResult: true, includeRank: true, includeNodes: true, includePenalty: false },
  requirements: ' ',
  clientRequestId: 'r1',
}
