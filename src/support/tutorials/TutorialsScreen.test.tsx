// @vitest-environment happy-dom
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { usePrivacyStore } from '@/consent/privacyStore'
import { devServer } from '../../../test/devServer'
import '../../../test/expoRouter'
import { TutorialsScreen } from './TutorialsScreen'

const server = devServer()

test('without consent tutorials are loaded when the user asks, and from then on when the network returns', async () => {
  // In this state the screen must send nothing by itself, which the count of 0 below checks.
  usePrivacyStore.setState({ status: 'browse' })
  server.moods.unreachable({ path: '/materials' })
  render(<TutorialsScreen />)
  await screen.findByText('正在加载教程…')
  // A function, since the requests have to be counted afresh at each check.
  const requests = () => server.state.requestsTo('/materials').length
  expect(requests()).toBe(0)
  fireEvent.click(screen.getByText('重试'))
  await screen.findByText('没加载出来')
  expect(requests()).toBe(1)
  // The first attempt has failed by now, so this event alone must bring the second request,
  // without another tap.
  window.dispatchEvent(new Event('online'))
  await waitFor(() => expect(requests()).toBe(2))
})
