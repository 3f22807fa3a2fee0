// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useLiveJourney } from '@/explore/liveJourney'
import { fetchTrip } from '@/explore/trip/tripApi'
import { useExploreTripStore } from '@/explore/tripStore'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
import { LINYUAN, signIn } from '../../test/accounts'
import { devServer } from '../../test/devServer'
import { router } from '../../test/expoRouter'
import { ExploreActivityScreen } from './activity/ExploreActivityScreen'
import { TripsScreen } from './TripsScreen'

const { state, moods } = devServer()
const NEWCOMER = '13900000005'

/** A newcomer takes part in nothing, and waits for the organiser of one event. */
beforeEach(async () => {
  // The order matters. The reset comes before anything is set up, the code has to be sent before
  // `codeFor` can give it, and the registration needs the id of the user who has just signed in.
  // The events are loaded last, with the token of that session.
  state.reset()
  state.events.letInByHand(true)
  state.accounts.sendCode(NEWCOMER)
  await useAuthStore.getState().logout()
  await useAuthStore.getState().loginWithSms({ phone: NEWCOMER, code: state.accounts.codeFor(NEWCOMER) ?? '' })
  state.registrations.add(signedInUserId() ?? '', qilian(), true)
  usePrivacyStore.setState({ status: 'agreed' })
  await useWorkbenchStore.getState().loadEvents(currentAccessToken() ?? '')
})
afterEach(() => {
  cleanup()
  // Done here and not at the end of a test, so that a test that fails half way does not leave a
  // faked clock to the next one.
  vi.useRealTimers()
})

/**
 * Throws when the event is missing, so that callers can use the result directly. It is looked up
 * at each call, because the state is reset before each test.
 */
function qilian() {
  const event = state.events.get('event-qilian')
  if (!event) throw new Error('No event')
  return event
}

test('nobody is told that they take part in nothing while one of the lists is missing', async () => {
  // The newcomer's events do load and are empty. That alone must not bring up the empty state
  // while the registrations are refused, since one of them is waiting.
  moods.refuse(403, { detail: '维护中', path: '/registrations' })
  render(<TripsScreen />)
  await screen.findByText('维护中')
  expect(screen.queryByText('还没有加入活动')).toBeNull()
  moods.calm()
  fireEvent.click(screen.getByText('重试'))
  await screen.findByText(/等组织方审核/)
})

test.each([
  ['they look', false],
  // With the way back to the tab alone the events, which were loaded a moment ago, are not loaded anew.
  ['they are on another tab for a moment', true],
])('whom the organiser lets in while %s takes part, and waits no more', async (_, isAway) => {
  // With `shouldAdvanceTime` the faked clock also moves on with real time, so the `findBy` queries
  // keep polling while the test can still jump a whole minute ahead.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  const { unmount } = render(<TripsScreen />)
  await screen.findByText(/等组织方审核/)
  const [entry] = state.registrations.pendingOf(signedInUserId() ?? '')
  if (!entry) throw new Error('Nobody waits')
  state.registrations.decide(entry, qilian(), true)
  // There are two ways to hear of the decision. Coming back mounts the screen anew; staying lets
  // 60 seconds pass, within which the screen has to find out by itself.
  if (isAway) {
    unmount()
    render(<TripsScreen />)
  } else await vi.advanceTimersByTimeAsync(60_000)
  await screen.findByText('未开始')
  await waitFor(() => expect(screen.queryByText(/等组织方审核/)).toBeNull())
})

test('a registration that waits leads to where it can be withdrawn, also for staff, who see each event from inside', async () => {
  // As a member the newcomer has the event among their own events while the registration still
  // waits. The waiting row must nevertheless open the public page and not the stage hub.
  qilian().members.push(signedInUserId() ?? '')
  await useWorkbenchStore.getState().loadEvents(currentAccessToken() ?? '')
  render(<TripsScreen />)
  fireEvent.click(await screen.findByText(/等组织方审核/))
  expect(router.push).toHaveBeenCalledWith({ pathname: '/event-detail', params: { eventId: 'event-qilian' } })
})

// A finished trip reads 已走完 and is counted in the line. One given up early reads 未出发, and the line
// keeps only the number of routes.
test.each([
  ['ended', false, '已走完', '1 条路线 · 已走完 1 条'],
  ['been given up', true, '未出发', '1 条路线'],
])('a trip that has %s here is not half way, before the server knows and after', async (_, early, progress, line) => {
  // The setup above signed in the newcomer, so the state is reset once more before another account
  // takes over.
  state.reset()
  await signIn(LINYUAN)
  const { hydrate, start, flush, finish, cacheTrip } = useExploreTripStore.getState()
  await hydrate(signedInUserId())
  const trip = await fetchTrip('route-yadan-sunset', currentAccessToken())
  await cacheTrip(trip)
  start(trip)
  // Sends the start to the server before `/finish` is cut off. From then on the server takes the
  // trip to be under way, and only the phone knows that it has ended.
  await flush()
  render(<TripsScreen />)
  await screen.findByText('魔鬼城日落线走到一半 · 继续')
  moods.unreachable({ path: '/finish' })
  await act(() => finish({ early, reason: null }))
  await screen.findByText('1 条路线')
  const page = render(<ExploreActivityScreen activityId={trip.activityId} />)
  await screen.findByText(progress)
  // The activity page goes away before the text of the document is recorded, so that only the
  // trips screen is watched.
  page.unmount()
  const seen: string[] = []
  // Records the page at each change of the live journey while the end is being sent. A check after
  // the flush alone would miss a short moment in which the phone has let go of its own ending and
  // the list still holds the server's older answer.
  const stop = useLiveJourney.subscribe(() => seen.push(document.body.textContent ?? ''))
  moods.calm()
  await act(() => flush())
  await screen.findByText(line)
  stop()
  expect(seen.filter((text) => text.includes('走到一半'))).toEqual([])
})
