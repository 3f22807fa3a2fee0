/*
 * Checks that fetchMyEvents drops entries without a usable id, bare texts among them, and reads a
 * name that is no text as undefined.
 */
import { expect, test, vi } from 'vitest'
import { fetchMyEvents } from './myEvents'

test('an event without an id is left out, the others stay', async () => {
  const events = [{ name: '雅丹' }, { event_id: {} }, { event_id: '' }, 'event-1', { event_id: 7, name: ['雅丹'] }]
  vi.stubGlobal('fetch', async () => Response.json({ events }))
  const found = await fetchMyEvents('token')
  expect(found.map(({ eventId, name }) => [eventId, name])).toEqual([[7, undefined]])
})
