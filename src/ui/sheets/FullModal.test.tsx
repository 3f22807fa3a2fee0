// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { Text } from 'react-native'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { FullModal } from './FullModal'
import { SecondTapCover } from './SecondTapCover'

beforeEach(() => void vi.useFakeTimers())
// Unmounting an open modal counts as a closing and starts the module's timer, so the timers run
// after the cleanup: otherwise `isRecent` would stay true for the next test.
afterEach(() => {
  cleanup()
  vi.runAllTimers()
  vi.useRealTimers()
})

const modal = (text: string, visible = true) => (
  <FullModal key={text} name={text} visible={visible} onBack={() => {}}>
    <Text>{text}</Text>
  </FullModal>
)
const page = (...modals: unknown[]) => (
  <>
    <div data-testid="page">
      <SecondTapCover />
    </div>
    {modals as []}
  </>
)
/** What lies beside the content, in the layer that both fill. */
const coversOver = (text: string) => (screen.getByText(text).parentElement?.parentElement?.childElementCount ?? 0) - 1
const coversOverPage = () => screen.getByTestId('page').childElementCount
const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms))

test.each([
  ['hidden', modal('card', false)],
  ['taken away', null],
])('a modal that is %s covers the page and the modal below for as long as a double tap takes', (_, after) => {
  const { rerender } = render(page(modal('sheet'), modal('card')))
  // For its first 300 ms an open modal has a cover of its own, which would be counted too.
  pass(1000)
  expect([coversOverPage(), coversOver('sheet')]).toEqual([0, 0])
  rerender(page(modal('sheet'), after))
  expect([coversOverPage(), coversOver('sheet')]).toEqual([1, 1])
  // The cover stays for DOUBLE_TAP_MS, 300: still there at 299, gone one millisecond later.
  pass(299)
  expect([coversOverPage(), coversOver('sheet')]).toEqual([1, 1])
  pass(1)
  expect([coversOverPage(), coversOver('sheet')]).toEqual([0, 0])
})

test('one that was never open covers nothing', () => {
  const { rerender } = render(page(modal('sheet', false)))
  // With `visible` false the layout effect returns before it counts the modal or leaves a cleanup,
  // so removing it notes no closing.
  rerender(page())
  expect(coversOverPage()).toBe(0)
})
