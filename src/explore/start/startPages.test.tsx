// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
import { AppDialogHost } from '@/ui/dialogs/AppDialogHost'
import { LINYUAN, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { fetchTrip } from '../trip/tripApi'
import { useExploreTripStore } from '../tripStore'
import { ExploreApproachScreen } from './ExploreApproachScreen'
import { ExploreStartScreen } from './ExploreStartScreen'

vi.mock('../map/TripMap', () => ({ TripMap: () => null }))

const ROUTE = 'route-yadan-sunset'

beforeEach(() => devServer().moods.calm())
afterEach(cleanup)

test('the activity ends while somebody is on the way to the start', async () => {
  await signIn(LINYUAN)
  await useExploreTripStore.getState().hydrate(signedInUserId())
  const trip = await fetchTrip(ROUTE, currentAccessToken())
  await useExploreTripStore.getState().cacheTrip({ ...trip, activityEndTime: new Date(0).toISOString() })
  render(
    <>
      <ExploreApproachScreen routeId={ROUTE} />
      <AppDialogHost />
    </>,
  )
  fireEvent.click(await screen.findByText('从这里直接开始'))
  fireEvent.click(await screen.findByText('开始'))
  await screen.findByText('活动已经结束')
  expect(screen.queryByText('现在开始不了')).toBeNull()
})

test.each([
  [LINYUAN, ROUTE, true],
  [SUHE, 'route-dunhuang-town', false],
])('%s on %s, who takes part: %s', async (identity, routeId, takesPart) => {
  await signIn(identity)
  render(<ExploreStartScreen routeId={routeId} />)
  await screen.findByText('出发前检查')
  expect(screen.queryByText(/ · 已通过/) !== null).toBe(takesPart)
  expect(screen.queryByText('报名通过后才能出发') !== null).toBe(!takesPart)
})
