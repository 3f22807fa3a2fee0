// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useIngestionStore } from '@/capture/ingestionStore'
import { router } from '../../../test/expoRouter'
import { DepartureDialog } from './DepartureDialog'

// Unmounts what a test rendered, so that `screen` in a later test doesn't find its nodes.
afterEach(cleanup)

test('a recording that can’t start is said, and the roadbook can be read without it', async () => {
  // `setState` merges into the real store, so the rest of its state stays. The dialog fetches
  // `startJourney` at the press, which is why a replacement made here reaches it.
  useIngestionStore.setState({ startJourney: () => Promise.reject(new Error('请先选择活动。')) })
  const journey = { checks: [], stageLabel: '未选择赛段', roadbookLabel: '未准备', isLog: false, isRecording: false }
  const onClose = vi.fn()
  render(<DepartureDialog visible user={{} as never} journey={journey as never} onClose={onClose} onCheck={() => {}} />)
  fireEvent.click(screen.getByRole('button', { name: '确认出发' }))
  await screen.findByText('请先选择活动。')
  // The refused start must leave the dialog open. The button pressed next is rendered only while
  // an error is shown, so the wait for the text has to come first.
  expect(onClose).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('button', { name: '不记录，直接看路书' }))
  expect(onClose).toHaveBeenCalledOnce()
  expect(router.push).toHaveBeenCalledWith('/roadbook-mode')
})
