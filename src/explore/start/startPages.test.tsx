// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { askAgain, forgetAnswers } from '@/server/answers'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
import { AppDialogHost } from '@/ui/dialogs/AppDialogHost'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { ACTIVITIES, moveEnd, ROUTES } from '../../../dev-server/explore/catalogue'
import { LINYUAN, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { router } from '../../../test/expoRouter'
import type { ExploreTrip } from '../trip/exploreTrip'
import { fetchTrip } from '../trip/tripApi'
import { useExploreTripStore } from '../tripStore'
import { ExploreApproachScreen } from './ExploreApproachScreen'
import { ExploreStartScreen } from './ExploreStartScreen'

/**
 * The mock factories below are hoisted above the imports, so the object they share has to be
 * hoisted too. A test sets the position through it and reads back what the map was last told to
 * fit.
 */
const seen = vi.hoisted(() => ({ here: null as object | null, fitTo: [] as unknown }))
vi.mock('../location/useLiveHere', () => ({ useLiveHere: () => seen.here }))
vi.mock('../map/TripMap', () => ({
  TripMap({ fitTo }: { fitTo?: unknown }) {
    seen.fitTo = fitTo
    return null
  },
}))

const ROUTE = 'route-yadan-sunset'

const { state, moods } = devServer()

beforeEach(() => {
  state.reset()
  moods.calm()
})
// The pages are unmounted first, so none of them reacts while the stores are emptied. Forgetting
// the answers makes the next test ask the server anew, and clearing the mocks keeps an earlier
// call of router.replace from passing for a new start.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  forgetAnswers()
  useDialogStore.setState({ queue: [] })
  useExploreTripStore.setState({ trip: null, journey: null, server: null })
  vi.clearAllMocks()
})

describe('the operator changes something while somebody is on the way to the start', () => {
  let trip: ExploreTrip

  // The order matters: the store is hydrated for the signed-in user, and the token for the fetch
  // comes from the same sign-in.
  beforeEach(async () => {
    await signIn(LINYUAN)
    await useExploreTripStore.getState().hydrate(signedInUserId())
    trip = await fetchTrip(ROUTE, currentAccessToken())
  })

  /** The phone has the route as it was yesterday. */
  async function approach(yesterday: Partial<ExploreTrip> = {}, scope = 'full') {
    // The copy must be in the store before the page is rendered, since the page opens on it. The
    // question asked afterwards confronts it with what the server says now.
    await useExploreTripStore.getState().cacheTrip({ ...trip, ...yesterday })
    render(
      <>
        <ExploreApproachScreen routeId={ROUTE} scope={scope} />
        <AppDialogHost />
      </>,
    )
    await act(() => askAgain())
  }
  // Two taps are needed: the panel's button, then the confirmation that follows. A string matches
  // the whole text only, so the second search doesn't find the first button.
  const begin = async () => {
    fireEvent.click(await screen.findByText('从这里直接开始'))
    fireEvent.click(await screen.findByText('开始'))
  }
  const hasBegun = () => waitFor(() => expect(router.replace).toHaveBeenCalledWith('/explore-trip'))
  const isOver = { activityEndTime: new Date(0).toISOString() }

  test('it has ended', async () => {
    await approach()
    // The page learns of the new end, so useBegin can't go by what it knows and asks once more. It
    // looks at the end of the activity before canStart, which is why the general refusal must not
    // appear as well.
    moveEnd('activity-yadan', Date.now())
    await act(() => askAgain())
    await begin()
    await screen.findByText('活动已经结束')
    expect(screen.queryByText('现在开始不了')).toBeNull()
  })

  test('the start has moved, which the page shows within ten minutes', async () => {
    const start = ROUTES.find(({ id }) => id === ROUTE)?.places[0]
    const { name } = start ?? {}
    // The faked clock also moves along with real time; otherwise the waiting searches below would
    // never get their next try.
    vi.useFakeTimers({ shouldAdvanceTime: true })
    await approach()
    await screen.findByText(`先去起点：${name}`)
    Object.assign(start ?? {}, { name: '北门停车场' })
    await act(() => vi.advanceTimersByTimeAsync(600_000))
    await screen.findByText('先去起点：北门停车场')
    // The catalogue's entry was changed in place, so its name is put back for the tests that
    // follow.
    Object.assign(start ?? {}, { name })
  })

  test('nothing: what the page before has just heard is not asked again', async () => {
    const { unmount } = render(<ExploreStartScreen routeId={ROUTE} />)
    await screen.findByText('出发前检查')
    unmount()
    // Set up only after the first page is gone, so that its own request for the trip isn't
    // counted.
    const fetched = vi.spyOn(globalThis, 'fetch')
    render(<ExploreApproachScreen routeId={ROUTE} />)
    await screen.findByText(/^先去起点/)
    expect(fetched.mock.calls.filter(([url]) => `${url}`.endsWith('/trip'))).toEqual([])
    fetched.mockRestore()
  })

  test('nothing, and the map stays as they have left it', async () => {
    const [first] = trip.line
    // 0.2 degrees of latitude are about 22 km away from the first point of the line. The later
    // move to 0.1999 is only about 11 m, too little for the map to be fitted again.
    seen.here = { lat: (first?.lat ?? 0) + 0.2, lng: first?.lng ?? 0 }
    await approach()
    await screen.findByText(/^约 /)
    const { fitTo } = seen
    seen.here = { ...seen.here, lat: (first?.lat ?? 0) + 0.1999 }
    await act(() => askAgain())
    expect(seen.fitTo).toEqual(fitTo)
    // The cleanup after each test doesn't touch this object, so the position is removed here.
    seen.here = null
  })

  test('it was extended, which the phone hears as late as at the start', async () => {
    // While the page opens, the server can't correct the copy, which says the activity is over.
    // Once it is reachable again, the tap on the button fetches the extended trip and the journey
    // begins.
    moods.unreachable()
    await approach(isOver)
    moods.calm()
    await begin()
    await hasBegun()
  })

  test('more has to be uploaded: whoever chose less chooses again', async () => {
    // The page is opened with the lesser scope, so the start stops at the sheet. Continuing there
    // begins again with the scope chosen in it, which the journey must then carry.
    Object.assign(ACTIVITIES.find(({ id }) => id === 'activity-yadan') ?? {}, { minUploadScope: 'full' })
    await approach({}, 'checkins')
    await begin()
    fireEvent.click(await screen.findByText('继续'))
    await hasBegun()
    expect(useExploreTripStore.getState().journey?.uploadScope).toBe('full')
  })

  test('the user may no longer take part, and reads why', async () => {
    // The refusal has to outlast every request of the test. The loader answers it with the phone's
    // copy, marked as not startable and with the server's detail as the reason, and that is what
    // the user reads.
    moods.refuse(403, { path: '/trip', times: 99, detail: '你已退出这个活动。' })
    await approach()
    await begin()
    await screen.findByText('你已退出这个活动。')
  })

  test('without network the phone goes by what it has', async () => {
    // The first answer arrives while the server is reachable, so the later failure leaves a trip
    // that may begin.
    await approach()
    moods.unreachable()
    await act(() => askAgain())
    await begin()
    await hasBegun()
  })
})

test.each([
  [LINYUAN, ROUTE, true],
  [SUHE, 'route-dunhuang-town', false],
])('%s on %s, who takes part: %s', async (identity, routeId, takesPart) => {
  await signIn(identity)
  render(<ExploreStartScreen routeId={routeId} />)
  await screen.findByText('出发前检查')
  // Both texts are compared with the flag, so each row checks that one is there and that the other
  // is not.
  expect(screen.queryByText(/ · 已通过/) !== null).toBe(takesPart)
  expect(screen.queryByText('报名通过后才能出发') !== null).toBe(!takesPart)
})
