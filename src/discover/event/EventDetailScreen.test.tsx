// @vitest-environment happy-dom
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { EventDetailScreen } from './EventDetailScreen'

test('the page that the notice of an invitation leads to lets the navigator accept it', async () => {
  const { state } = devServer()
  state.events.letInByHand(true)
  // The invitation has to exist on the server before the page asks for it.
  state.registrations.nameNavigator('event-yadan', 'user-linyuan', SUHE)
  await signIn(SUHE)
  render(<EventDetailScreen eventId="event-yadan" />)
  // The button appears after the event and the invitation have loaded, hence the waiting query.
  fireEvent.click(await screen.findByRole('button', { name: '确认，我是这台车的领航员' }))
  // Looks at the server's state rather than the page, and retries because the click's request is
  // still under way.
  await waitFor(() => expect(state.registrations.driverOf('event-yadan', 'user-suhe')).toBe('user-linyuan'))
})
