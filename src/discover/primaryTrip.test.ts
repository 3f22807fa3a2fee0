/*
 * Checks which one of a user's events is put first, given the run on this phone and a fixed
 * moment. The events differ in status and day, and each case mixes a few of them with a run or
 * none.
 */
import { expect, test } from 'vitest'
import { choosePrimaryTrip } from './primaryTrip'

const NOW = Date.parse('2026-05-02T00:00:00Z')
/**
 * Lasts from midnight of its day to noon of the next, so those of day 1 are under way at `NOW`.
 * `day` must stay below 9 to keep the dates valid.
 */
const event = (eventId: string, status: string, day: number) => ({
  eventId,
  status,
  startTime: `2026-05-0${day}T00:00:00Z`,
  endTime: `2026-05-0${day + 1}T12:00:00Z`,
})
const next = event('next', 'published', 4)
const later = event('later', 'published', 6)
const running = event('running', 'in_progress', 1)
const cancelled = event('cancelled', 'cancelled', 1)
const archived = event('archived', 'archived', 1)
const finished = event('finished', 'finished', 1)

/**
 * A live run, by default of the same user that the test asks for.
 */
const run = (eventId: string, userId = 'me') => ({ status: 'running', context: { eventId, userId } }) as never

test.each([
  ['the event that goes on', [next, running], null, 'running'],
  ['else the next to come', [later, next, finished], null, 'next'],
  ['before one that is cancelled on its own days', [cancelled, next], null, 'next'],
  ['a cancelled one when there is no other', [cancelled], null, 'cancelled'],
  ['the one being driven before all others, even archived', [running, archived], run('archived'), 'archived'],
  ['no stranger that is being driven', [next], run('gone'), 'next'],
  ['not what another user left running on this phone', [running, archived], run('archived', 'her'), 'running'],
  ['nothing that is over', [finished, archived], null, undefined],
])('the primary trip: %s', (_, events, execution, expected) => {
  const idle = { status: 'completed', context: null } as const
  const { primary } = choosePrimaryTrip(events, { execution: execution ?? idle, userId: 'me', now: NOW })
  expect(primary?.eventId).toBe(expected)
})
