// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { createLocalJourney } from '../../journey/localJourney'
import { normalizeTrip } from '../../trip/exploreTrip'
import { useExploreTripStore } from '../../tripStore'
import { CheckinSheet } from './CheckinSheet'
import { CheckinSuccess } from './CheckinSuccess'
import { FinishTripSheet } from './finishSheets'

// Both cases search the whole document, so sheets left over from the first would be counted in the
// second.
afterEach(cleanup)

const [point] = normalizeTrip({ points: [{ name: '孔雀岩', point_key: 'p' }] }).points
const nothing = () => {}
const NO_VERDICT = { verdict: null, verdictNote: null, gained: { checkin: 10, task: 5 }, stamp: { count: 1, total: 2 } }
const FORECAST = { complete: true, reasons: [], score: 10, full: 10, missing: [] }

// The same three sheets are rendered once for a private trip and once for a full one, and the
// wording must swap completely.
test.each([true, false])('of a trip that stays on the phone nothing is said to be uploaded later: %s', (isPrivate) => {
  if (!point) throw new Error('No point')
  const journey = createLocalJourney('r', 0, 'ej', isPrivate ? 'none' : 'full')
  // The sheets get no scope as a prop: useFate reads it from the store's journey, so this has to
  // be set before rendering.
  useExploreTripStore.setState({ journey })
  render(
    <>
      <CheckinSheet point={point} manual distanceM={5} onCheckin={nothing} onLater={nothing} />
      <CheckinSuccess {...{ point, ...NO_VERDICT }} progressText="" photoUri="p.jpg" onDone={nothing} />
      <FinishTripSheet
        {...{ forecast: FORECAST, remainingM: 5, pending: { points: 0, photos: 0 }, paused: true }}
        onPause={nothing}
        onConfirm={nothing}
        onCancel={nothing}
      />
    </>,
  )
  // Four is the sum over all three sheets, so a sentence added to or dropped from one of them
  // changes it.
  expect(screen.queryAllByText(/联网后|上传后/)).toHaveLength(isPrivate ? 0 : 4)
  expect(screen.queryAllByText(/只记在这台手机上/)).toHaveLength(isPrivate ? 4 : 0)
})
