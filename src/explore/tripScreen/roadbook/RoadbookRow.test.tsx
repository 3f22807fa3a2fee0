// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import type { ComponentProps } from 'react'
import { afterEach, expect, test } from 'vitest'
import { RoadbookRow } from './RoadbookRow'
import { useRowType } from './rowType'

// Both cases render into the same document, so the badge of the first would otherwise still be
// found in the second.
afterEach(cleanup)

type RowProps = ComponentProps<typeof RoadbookRow>

/**
 * `useRowType` is a hook and must run inside a component; its result overrides props of the same
 * name.
 */
const Row = (props: RowProps) => <RoadbookRow {...props} {...useRowType([props.point])} />

test.each([
  ['point', true],
  ['turn', false],
])('a %s that the route asks for is marked as such: %s', (kind, isMarked) => {
  // `checkin` is "required" in both cases, so only `kind` can make the difference.
  const point = { kind, name: '魔鬼城', road: '', tip: '', move: 'left', checkin: 'required', alongM: 1200, seq: 3 }
  const state = { checkedAt: null, pending: false, taskDone: false }
  const row = { point: { ...point, task: null, symbol: null, hasDetail: false }, ...state } as never as RowProps
  render(<Row {...row} />)
  expect(screen.queryByText('必打卡') !== null).toBe(isMarked)
})
