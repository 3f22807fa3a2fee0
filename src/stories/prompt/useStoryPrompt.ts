/*
 * Loads the user's stories and earlier dismissals together, then lets `pickStoryPrompt` choose. An
 * answer is remembered both here and in the stored list.
 */
import { useEffect, useRef, useState } from 'react'
import type { SignedInUser } from '@/session/authSession'
import { fetchStories } from '../story/storyApi'
import { pickStoryPrompt, type StoryPrompt, storyPromptDismissals, storyPromptKey } from './storyPrompt'

type Events = Parameters<typeof pickStoryPrompt>[0]['events']

/** The one stage to suggest a story about, thought over with each new list of results. `answer` ends the suggestion. */
export function useStoryPrompt({ accessToken }: SignedInUser, events: Events | null) {
  const [prompt, setPrompt] = useState<StoryPrompt | null>(null)
  // Keys answered since mounting. They are merged in as well, so a stage doesn't return if the
  // stored list was read before `mark` got through.
  const answered = useRef<string[]>([])

  useEffect(() => {
    if (!events || events.length === 0) return
    // Cleared on cleanup, so a slow answer for older results can't replace a newer one.
    let isCurrent = true
    const show = (next: StoryPrompt | null) => isCurrent && setPrompt(next)
    // A failed request or a falsy `seen` shows nothing.
    Promise.all([fetchStories(accessToken), storyPromptDismissals.load()]).then(
      ([stories, seen]) =>
        show(seen && pickStoryPrompt({ events, stories, dismissed: new Set([...seen, ...answered.current]) })),
      () => show(null),
    )
    return () => {
      isCurrent = false
    }
  }, [events, accessToken])

  function answer(): void {
    if (!prompt) return
    const key = storyPromptKey(prompt.eventId, prompt.stageId)
    answered.current.push(key)
    void storyPromptDismissals.mark(key)
    setPrompt(null)
  }

  return { prompt, answer }
}
