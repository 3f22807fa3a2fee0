/*
 * Picks the first published stage that has neither a story nor a dismissal, in the order the
 * events and stages come in. Stories and dismissals are compared by the same text key.
 */
import { createSeenList } from '@/session/seenList'
import type { StorySummary } from '../story/storyRecords'

/** A stage whose result is out and whose story isn't written. */
export interface StoryPrompt {
  eventId: string
  eventName: string
  stageId: string
  stageLabel: string
}

/** An event with its stages, as the results tell it. */
interface DrivenEvent {
  eventId: string
  eventName: string
  stages: readonly { stageId: string; stageCode: string | null; stageName: string | null; state: string }[]
}

/**
 * Takes the stage's place for a story without one: `dunes` with null becomes `dunes:*`.
 */
const WHOLE_EVENT = '*'

export const storyPromptKey = (eventId: string, stageId: string): string => `${eventId}:${stageId}`

/** The suggestions that the user has answered. */
export const storyPromptDismissals = createSeenList('ranvik-story-prompt')

export function pickStoryPrompt({
  events,
  stories,
  dismissed,
}: {
  events: readonly DrivenEvent[]
  stories: readonly Pick<StorySummary, 'eventId' | 'stageId'>[]
  dismissed: ReadonlySet<string>
}): StoryPrompt | null {
  // A story without an event gives `:*`, which matches no event that has an id.
  const told = new Set(stories.map(({ eventId, stageId }) => storyPromptKey(eventId, stageId ?? WHOLE_EVENT)))
  for (const { eventId, eventName, stages } of events) {
    // A story of the whole event covers all its stages, even those never told singly.
    if (told.has(storyPromptKey(eventId, WHOLE_EVENT))) continue
    const stage = stages.find(({ stageId, state }) => {
      const key = storyPromptKey(eventId, stageId)
      return state === 'published' && !told.has(key) && !dismissed.has(key)
    })
    if (stage) {
      // An empty or null code is dropped with its space, leaving just the name.
      const stageLabel = [stage.stageCode, stage.stageName].filter(Boolean).join(' ')
      return { eventId, eventName, stageId: stage.stageId, stageLabel }
    }
  }
  return null
}
