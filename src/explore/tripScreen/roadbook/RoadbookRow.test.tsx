// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { RoadbookRow } from './RoadbookRow'

afterEach(cleanup)

test.each([
  ['point', true],
  ['turn', false],
])('a %s that the route asks for is marked as such: %s', (kind, isMarked) => {
  const point = { kind, name: '魔鬼城', road: '', tip: '', move: 'left', checkin: 'required', alongM: 1200, seq: 3 }
  const state = { checkedAt: null, pending: false, taskDone: false }
  const row = { point: { ...point, task: null, symbol: null, hasDetail: false }, ...state } as never as Parameters<
    typeof RoadbookRow.type
  >[0]
  render(<RoadbookRow {...row} current={false} passed={false} compact={false} arrowStyle="" onPressRow={() => {}} />)
  expect(screen.queryByText('必打卡') !== null).toBe(isMarked)
})
