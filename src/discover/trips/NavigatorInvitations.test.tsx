// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { currentAccessToken } from '@/session/signedInUser'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { NavigatorInvitations } from './NavigatorInvitations'

/**
 * One fake server serves the tests below. `state` holds its records and the requests it got,
 * `moods` makes it fail in chosen ways.
 */
const { state, moods } = devServer()
const EVENT = 'event-kumtag'
const CONFIRM = '确认，我是这台车的领航员'
const CHANGED = '邀请有变化，请看过再确认。'

const dialog = () => useDialogStore.getState().queue[0]?.message ?? null
/**
 * Counts the decisions that were sent. Reading the list goes to `/navigator-invitations`, which
 * lacks the slash after "navigator" and isn't counted.
 */
const sent = () => state.requestsTo('/navigator/').length

/** A driver registers, and names the user. */
function name(driverId: string) {
  const event = state.events.get(EVENT)
  if (!event) throw new Error('No event')
  state.registrations.add(driverId, event, true)
  state.registrations.nameNavigator(EVENT, driverId, SUHE)
}

// The registration and the sign-in have to come before the render, because the card is loaded with
// the user's token. Waiting for the driver's name makes sure that a test starts with the card on
// screen.
beforeEach(async () => {
  state.reset()
  moods.calm()
  useDialogStore.setState({ queue: [] })
  name('user-linyuan')
  await signIn(SUHE)
  render(<NavigatorInvitations user={{ userId: 'user-suhe', accessToken: currentAccessToken() ?? '' }} />)
  await screen.findByText(/^林远/)
})
// Unmounts the card, so that the queries of the next test don't find it as well.
afterEach(cleanup)

test.each([
  ['another driver has named them since', 'user-admin', /^赛事管理员/],
  ['the driver has withdrawn', null, null],
])('a navigator agrees to nothing else than the card says: %s', async (_, other, driver) => {
  // Changes the server behind the card's back: the screen still names the first driver when the
  // button is pressed.
  state.registrations.cancel('user-linyuan', EVENT)
  if (other) name(other)
  fireEvent.click(screen.getByText(CONFIRM))
  await waitFor(() => expect(dialog()).toBe(CHANGED))
  // The outdated card is gone, and no decision has reached the server.
  expect([screen.queryByText(/^林远/), sent()]).toEqual([null, 0])
  if (!driver) return expect(screen.queryByText(CONFIRM)).toBeNull()
  await screen.findByText(driver)
  fireEvent.click(screen.getByText(CONFIRM))
  await waitFor(() => expect(screen.queryByText(CONFIRM)).toBeNull())
  expect(sent()).toBe(1)
})

// The list can't be read at first, so the check for changes is skipped and the confirmation goes
// out, but its answer is lost. On the second press the list can be read again, and the user's
// standing shows that the first try arrived.
test('who can’t read the invitations confirms all the same, and a second press after a lost answer is a success', async () => {
  moods.unreachable({ method: 'GET', path: '/navigator-invitations' })
  moods.loseAnswer({ path: '/navigator/confirm', times: 1 })
  fireEvent.click(screen.getByText(CONFIRM))
  await waitFor(() => expect(dialog()).toMatch(/网络/))
  useDialogStore.setState({ queue: [] })
  moods.calm()
  fireEvent.click(screen.getByText(CONFIRM))
  await waitFor(() => expect(screen.queryByText(CONFIRM)).toBeNull())
  // Still one request: the second press ended well without sending anything again.
  expect([dialog(), sent()]).toEqual([null, 1])
})
