import { expect, test, vi } from 'vitest'
import { devServer } from '../../test/devServer'
import { useWorkbenchStore } from './workbenchStore'

const drive = vi.hoisted(() => ({ isRecorded: false }))
vi.mock('@/frame/recordedDrive', () => ({ isDriveRecorded: () => drive.isRecorded }))

test.each([
  [true, 'event-closed'],
  [false, 'event-yadan'],
])('drive recorded: %s; an event that is no longer listed gives way to %s', async (isRecorded, selected) => {
  drive.isRecorded = isRecorded
  const { accounts } = devServer().state
  const token = accounts.issueTokens(accounts.byId('user-linyuan') as never).access_token
  const { selectEvent, loadEvents } = useWorkbenchStore.getState()
  selectEvent('event-closed')
  await loadEvents(token)
  expect(useWorkbenchStore.getState()).toMatchObject({ eventsStatus: 'ready', selectedEventId: selected })
})
