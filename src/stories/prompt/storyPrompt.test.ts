/*
 * Checks which stage `pickStoryPrompt` suggests from two fixed events, as stories and dismissals
 * are added. Each row gives the stories, the dismissed keys and the expected label.
 */
import { expect, test } from 'vitest'
import { pickStoryPrompt } from './storyPrompt'

/**
 * The id doubles as the name, so a label shows which stage was picked.
 */
const stage = (stageId: string, state = 'published') => ({ stageId, stageCode: 'SS1', stageName: stageId, state })
const events = [
  { eventId: 'dunes', eventName: '沙丘', stages: [stage('a', 'unpublished'), stage('b'), stage('c')] },
  { eventId: 'hills', eventName: '山地', stages: [{ ...stage('d'), stageCode: '' }] },
]

test.each([
  [[], [], 'SS1 b'],
  [[{ eventId: 'dunes', stageId: 'b' }], [], 'SS1 c'],
  [[], ['dunes:b'], 'SS1 c'],
  [[{ eventId: 'dunes', stageId: null }], [], 'd'],
  // A story of an explore journey has no event.
  [[{ eventId: '', stageId: null }], [], 'SS1 b'],
  [[{ eventId: 'dunes', stageId: null }], ['hills:d'], undefined],
])('one published stage that has no story %#', (stories, dismissed, label) => {
  // No suggestion is null, which `?.` turns into the undefined of the last row.
  expect(pickStoryPrompt({ events, stories, dismissed: new Set(dismissed) })?.stageLabel).toBe(label)
})
