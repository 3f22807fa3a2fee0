// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { fitFontSizeToWidth } from '../../fittedFigures'
import { ExecutionStatusBar } from './ExecutionStatusBar'
import { describeSpeedLimit, describeSyncBadge } from './instrumentTexts'
import { NavigationCompass } from './NavigationCompass'
import { OdometerPanel } from './OdometerPanel'
import { SpeedGauge } from './SpeedGauge'

// The rows cover a stricter zone, a zone that allows as much as the stage, an excess too small to
// round to anything, and an unknown speed. 60.01 is over by 0.01, which would round to zero and is
// lifted to 0.1.
test.each([
  [67.34, 60, 80, true, 'DZ', ['DZ 限速', 60, '超速 +7.3 · 全程上限 80']],
  [50, 80, 80, true, 'DN', ['DN · 全程上限', 80, null]],
  [60.01, 60, null, false, null, ['全程上限', 60, '超速 +0.1']],
  [null, 59.6, 80, true, null, ['区间 限速', 60, '全程上限 80']],
])('%s km/h where %s are allowed', (speedKph, limitKph, stageMaxKph, inZone, zoneLabel, [head, value, sub]) => {
  const text = describeSpeedLimit({ speedKph, limitKph, stageMaxKph, inZone, zoneLabel })
  expect(text).toMatchObject({ head, value, sub })
})

// The rows sit on both sides of the two borders: an upload 30,000 ms ago is still recent while
// 31,000 is not, and 100 points make a backlog while 99 do not.
test.each([
  [false, 0, null, '本机记录 · 0 点'],
  [true, 99, 31_000, undefined],
  [true, 12_345, 31_000, '离线 · 已存 12,345 点'],
  [true, 99, 30_000, '已同步'],
  [true, 100, 30_000, '补传中 · 100 点'],
])('uploads on: %s, %d points queued, the last upload %s ms ago: %s', (uploadEnabled, pointsQueued, ago, label) => {
  const now = 1_000_000
  const lastUploadAt = ago === null ? null : now - ago
  expect(describeSyncBadge({ uploadEnabled, pointsQueued, lastUploadAt, now })?.label).toBe(label)
})

// 1200 points and no upload at all would read as offline if the question did not come first.
test('points that wait for the driver’s answer are not called offline', () => {
  const uploads = { uploadEnabled: true, pointsQueued: 1200, lastUploadAt: null, now: 5000 }
  expect(describeSyncBadge({ ...uploads, isAsked: true })?.label).toBe('待回答')
})

// The upload is five seconds old in both cases, and a time of 0 is a real one, not a missing one.
// Only the later result tells them apart.
test('what was sent a moment ago is no word on an upload that has failed since', () => {
  const uploads = { uploadEnabled: true, pointsQueued: 9, lastUploadAt: 0, now: 5000 }
  expect(describeSyncBadge({ ...uploads, lastUploadResult: { ok: true } })?.label).toBe('已同步')
  expect(describeSyncBadge({ ...uploads, lastUploadResult: { ok: false } })).toBeNull()
})

test('a figure takes the size that fits, within its limits', () => {
  const size = (availableWidth: number, preferredFontSize = 60) =>
    fitFontSizeToWidth({ label: '123.45', availableWidth, preferredFontSize, minFontSize: 15 })
  // Zero stands for a width not yet measured and gives the preferred size. After that 200 is too
  // narrow for 60 but wide enough for 40, and 20 ends at the minimum.
  expect(size(0)).toBe(60)
  expect(size(200)).toBeCloseTo(53.9, 1)
  expect(size(200, 40)).toBe(40)
  expect(size(20)).toBe(15)
})

test('a double tap sets the total, a single one the partial', () => {
  const clock = vi.spyOn(performance, 'now')
  const onResetTotal = vi.fn()
  const onResetPartial = vi.fn()
  render(
    <OdometerPanel
      totalM={12_340}
      partialM={560}
      onResetTotal={onResetTotal}
      onResetPartial={onResetPartial}
      stacked={false}
      rowHeight={0}
    >
      {null}
    </OdometerPanel>,
  )
  const total = screen.getByRole('button', { name: '大里程' })
  expect(total.textContent).toBe('12.34')
  // The gaps are 350, 250 and 100 ms. The first is longer than the 320 allowed, the second makes
  // the pair, and the third press must not make another with a press already used.
  for (const time of [1000, 1350, 1600, 1700]) {
    clock.mockReturnValue(time)
    fireEvent.click(total)
  }
  expect(onResetTotal).toHaveBeenCalledTimes(1)
  fireEvent.click(screen.getByRole('button', { name: '小里程' }))
  expect(onResetPartial).toHaveBeenCalledTimes(1)
  clock.mockRestore()
})

// The label replaces the arrow only, so the 1180 m must still read "1.18" after the direction has
// gone.
test('a withheld direction says why, and keeps the distance', () => {
  const look = { headingDeg: null, landscape: false, rowHeight: 0, distanceM: 1180 }
  const { rerender } = render(<NavigationCompass {...look} relativeBearingDeg={-90} withheldLabel={null} />)
  screen.getByText('270°')
  rerender(<NavigationCompass {...look} relativeBearingDeg={null} withheldLabel="未进入开启范围" />)
  screen.getByText('未进入开启范围')
  screen.getByText('1.18')
})

// The same 67 km/h at a limit of 60 is rendered twice. Once it is old the excess must go, while
// the figure itself stays.
test('a speed from before the silence warns of nothing any more', () => {
  const look = {
    landscape: false,
    rowHeight: 0,
    headingDeg: null,
    stageMaxKph: null,
    inSpeedZone: true,
    zoneLabel: 'DZ',
  }
  const { rerender } = render(<SpeedGauge {...look} speedKph={67} limitKph={60} />)
  screen.getByText(/超速/)
  rerender(<SpeedGauge {...look} speedKph={67} limitKph={60} isOld />)
  expect(screen.queryByText(/超速/)).toBeNull()
  screen.getByText(/^67/)
})

// The clock starts eight seconds before the full hour, so advancing by 8000 ms just reaches it.
// Real timers come back even if the test fails.
test('the clock turns with the minute', () => {
  vi.useFakeTimers({ now: new Date(2026, 6, 20, 9, 59, 52) })
  onTestFinished(() => void vi.useRealTimers())
  const waypoints = { nextWaypointOrdinal: 1, validatedWaypoints: 0, totalWaypoints: 16, onPressWaypoints: () => {} }
  render(<ExecutionStatusBar {...waypoints} accuracyM={4} sync={null} compact={false} />)
  screen.getByText('09:59')
  act(() => void vi.advanceTimersByTime(8000))
  screen.getByText('10:00')
})
