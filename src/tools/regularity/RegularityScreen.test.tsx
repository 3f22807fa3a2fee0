// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { useToolsStore } from '../toolsStore'
import { RegularityScreen } from './RegularityScreen'
import { INITIAL_REGULARITY, startRegularity } from './regularity'

// Vitest lifts these mocks above the imports, so the screen already gets the replaced modules when
// it loads.
vi.mock('expo-router', () => import('../../../test/expoRouter'))
vi.mock('../access/useToolSession', () => ({ useToolSession: () => 'ready' }))

afterEach(cleanup)

test('the next section begins with the average of the last one, also when the page was left meanwhile', () => {
  // 52 differs from the screen's default of 40, so falling back on the default would show.
  const section = startRegularity(INITIAL_REGULARITY, { speedKmh: 52, at: Date.now(), isCorrected: true, aheadM: 0 })
  // The section goes straight into the store before the first drawing: the freshly mounted page
  // has no average chosen by hand.
  useToolsStore.setState({ hydrated: true, regularity: section })
  render(<RegularityScreen />)
  fireEvent.click(screen.getByRole('button', { name: '到达终点' }))
  const end = useDialogStore.getState().queue[0]?.buttons?.find(({ text }) => text === '结束')
  // The callback is called outside of any fired event, so act is needed to have the redraw done
  // before the checks.
  act(() => end?.onPress?.())
  expect(screen.getByRole('button', { name: /出发/ })).toBeTruthy()
  expect(screen.getAllByText(/^52.0/)).not.toHaveLength(0)
})
