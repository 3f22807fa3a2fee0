/*
 * Checks when a gate is locked, whether taking photos is offered, and what is said about the wait.
 * The cases vary one shut gate, `SHUT`, by spreading it, and hand in the phone's time and its
 * offset from the server's clock.
 */
import { expect, test } from 'vitest'
import type { TimeGate } from './stageTasks'
import { describeLockedGate, describeUnlockBadge, formatUnlockIn, resolvePhotoGate, resolveTimeGate } from './timeGates'

const OPENS_AT = '2026-07-05T06:00:00+08:00'
const OPENS = Date.parse(OPENS_AT)
/**
 * Its null message brings out the default text, `ASK`.
 */
const SHUT: TimeGate = { allowed: false, reason: 'not_yet_open', opensAt: OPENS_AT, message: null }
const ASK = '暂未开放，请联系活动组织者。'

// The two numbers are the phone's time and the offset added to it: 90 000 ms ahead on a phone 60
// 000 ms slow leaves 30 000 ms.
test.each<[string, TimeGate | undefined, number, number, ReturnType<typeof resolveTimeGate>]>([
  ['no gate', undefined, OPENS, 0, { locked: false }],
  ['an open gate', { ...SHUT, allowed: true }, OPENS - 1000, 0, { locked: false }],
  ['90 s ahead', SHUT, OPENS - 90_000, 0, { locked: true, remainingMs: 90_000, message: ASK }],
  ['a slow phone', SHUT, OPENS - 90_000, 60_000, { locked: true, remainingMs: 30_000, message: ASK }],
  ['the moment itself by the server', SHUT, OPENS - 90_000, 90_000, { locked: false }],
  ['a fast phone', SHUT, OPENS, -1, { locked: true, remainingMs: 1, message: ASK }],
  ['another reason', { ...SHUT, reason: 'closed' }, OPENS + 1, 0, { locked: true, remainingMs: null, message: ASK }],
  [
    'no readable opening time',
    { ...SHUT, opensAt: '明天', message: '等通知' },
    OPENS,
    0,
    { locked: true, remainingMs: null, message: '等通知' },
  ],
])('gate: %s', (_, gate, now, offset, state) => {
  expect(resolveTimeGate(gate, now, offset)).toEqual(state)
})

test('taking photos is hidden unless the organiser has a gate for it', () => {
  expect(resolvePhotoGate(undefined, OPENS, 0)).toEqual({ visible: false })
  expect(resolvePhotoGate({ ...SHUT, reason: 'not_enabled' }, OPENS, 0)).toEqual({ visible: false })
  // At the opening time the gate is unlocked although `allowed` is still false, so no new answer
  // from the server is needed.
  expect(resolvePhotoGate(SHUT, OPENS, 0)).toEqual({ visible: true, gate: { locked: false } })
})

// Waits are rounded up: 90 061 s becomes 1502 minutes, which is 1440 + 60 + 2.
test.each([
  [-5, '1 秒后'],
  [59.2, '1 分钟后'],
  [61, '2 分钟后'],
  [3600, '1 小时后'],
  [90_061, '1 天 1 小时 2 分钟后'],
])('%d s to wait: %s', (seconds, text) => {
  expect(formatUnlockIn(seconds * 1000)).toBe(text)
})

test('what a shut gate says', () => {
  const counting = resolveTimeGate(SHUT, OPENS - 90_000, 0)
  // Only `not_yet_open` makes the opening time count. With another reason there is no countdown,
  // hence no badge, and the message is shown instead.
  const closed = resolveTimeGate({ ...SHUT, reason: 'closed' }, OPENS, 0)
  expect([describeUnlockBadge(counting), describeLockedGate(counting, '下载')]).toEqual([
    '2 分钟后解锁',
    '2 分钟后可下载',
  ])
  expect([describeUnlockBadge(closed), describeLockedGate(closed, '下载')]).toEqual([null, ASK])
  expect(describeLockedGate({ locked: false }, '下载')).toBeNull()
})
