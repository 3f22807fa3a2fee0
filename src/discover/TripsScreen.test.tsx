// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
import { devServer } from '../../test/devServer'
import { TripsScreen } from './TripsScreen'

const { state, moods } = devServer()
const NEWCOMER = '13900000005'

test('a newcomer who waits for approval isn’t told that they take part in nothing because that list is missing', async () => {
  const event = state.events.get('event-qilian')
  if (!event) throw new Error('No event')
  state.events.letInByHand(true)
  state.accounts.sendCode(NEWCOMER)
  await useAuthStore.getState().loginWithSms({ phone: NEWCOMER, code: state.accounts.codeFor(NEWCOMER) ?? '' })
  state.registrations.add(signedInUserId() ?? '', event, true)
  usePrivacyStore.setState({ status: 'agreed' })
  await useWorkbenchStore.getState().loadEvents(currentAccessToken() ?? '')
  moods.refuse(403, { detail: '维护中', path: '/registrations' })
  render(<TripsScreen />)
  await screen.findByText('维护中')
  expect(screen.queryByText('还没有加入活动')).toBeNull()
  moods.calm()
  fireEvent.click(screen.getByText('重试'))
  await screen.findByText('祁连山高原探索拉力赛')
})
