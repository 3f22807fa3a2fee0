/*
 * Checks that the texts of the demo event agree with its data. Notices, the group's announcement
 * and the chat messages are gathered into one list, which is then compared with the boxes of the
 * first stage and with its starting place.
 */
import { expect, it } from 'vitest'
import { devServer } from '../../test/devServer'
import { boxesOf } from '../events/roadbooks'
import { stagesOf } from '../events/stages'
import { demoMessages } from './demoMessages'

const EVENT = 'event-yadan'

/** What every newcomer reads about the demo event before its first stage. */
function told(): string[] {
  const { notices, groups } = devServer().state
  return [
    ...notices.of('user-linyuan').map(({ title, body }) => `${title}\n${body}`),
    groups.get(`@TGS#${EVENT}`)?.announcement ?? '',
    ...demoMessages(Date.now()).map(({ text }) => text),
  ]
}

it('boxes that notices and chats name are what they say', () => {
  const boxes = boxesOf(EVENT, 'stage-yadan-1')
  // Box numbers count from 1: 第 13 格 is looked up at index 12, and its title must occur somewhere
  // in the same text.
  const named = told().flatMap((text) => [...text.matchAll(/第 (\d+) 格/g)].map(([, no]) => ({ text, no: Number(no) })))
  expect(named.length).toBeGreaterThan(1)
  for (const { text, no } of named) expect(text).toContain(boxes[no - 1]?.title)
})

it('the start is where the stage has it, at the time that the trips tab shows', () => {
  const event = devServer().state.events.get(EVENT)
  const [first] = event ? stagesOf(event) : []
  // The s flag lets the pattern run across the line break between a notice's title and body.
  const starts = told().filter((text) => /发车.*(排队|推迟)/s.test(text))
  // Without this the loop would pass even if no text matched.
  expect(starts.length).toBeGreaterThan(1)
  for (const text of starts) {
    expect(text).toContain(first?.startPlace)
    // It begins soon after the server does, so no text can know its hour.
    expect(text).not.toMatch(/\d:\d\d/)
  }
})
