/*
 * Checks, for three lists of a signed-in user, that the `load…` function rejects when the server
 * refuses, while its `fetch…` twin resolves to a fallback value.
 */
import { expect, test } from 'vitest'
import { fetchNavigatorInvitations, loadNavigatorInvitations } from '@/events/registration/navigatorInvitations'
import { fetchPendingRegistrations, loadPendingRegistrations } from '@/events/registration/pendingRegistrations'
import { devServer } from '../../../test/devServer'
import { fetchMyExploreActivities, loadMyExploreActivities } from './myExploreActivities'

// The last column is that fallback: null for activities and invitations, but an empty list for
// registrations.
test.each([
  ['activities', fetchMyExploreActivities, loadMyExploreActivities, null],
  ['invitations', fetchNavigatorInvitations, loadNavigatorInvitations, null],
  [
    'registrations',
    (token: string) => fetchPendingRegistrations(token, 'race'),
    (token: string) => loadPendingRegistrations(token, 'race'),
    [],
  ],
])('a page can tell a failure from a list without %s, who only asks need not', async (_, fetched, loaded, none) => {
  const calm = devServer().moods.refuse(500)
  expect(await fetched('token')).toEqual(none)
  await expect(loaded('token')).rejects.toThrow()
  // Lifts the refusal again, so that it doesn't reach into the next case.
  calm()
})
