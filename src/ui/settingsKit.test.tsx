// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { router } from '../../test/expoRouter'
import { ListGroup, ListRow, SettingsPage } from './settingsKit'

afterEach(() => {
  cleanup()
  vi.clearAllMocks()
})

// Each expectation is a list of calls: `[[]]` is one call without arguments, `[]` is none. Without
// a screen beneath, the page is replaced by the profile tab.
test.each([
  { beneath: true, back: [[]], replace: [] },
  { beneath: false, back: [], replace: [['/(tabs)/profile']] },
])('the back row finds a way out; a screen beneath: $beneath', ({ beneath, back, replace }) => {
  router.canGoBack.mockReturnValue(beneath)
  render(<SettingsPage title="关于" back="设置" />)
  fireEvent.click(screen.getByRole('button', { name: '返回' }))
  expect(router.back.mock.calls).toEqual(back)
  expect(router.replace.mock.calls).toEqual(replace)
})

test('only a row with an action is a button', () => {
  const onPress = vi.fn()
  render(
    <ListGroup>
      <ListRow label="版本" value="1.18.0" dot />
      <ListRow label="意见反馈" dot onPress={onPress} />
    </ListGroup>,
  )
  // The version row comes with a dot but no action, so it must not turn up among the buttons.
  const [button, ...others] = screen.getAllByRole('button')
  expect(others).toEqual([])
  expect(button?.textContent).toContain('意见反馈')
  fireEvent.click(button as HTMLElement)
  expect(onPress).toHaveBeenCalledOnce()
  // Both rows pass a bare `dot`, so both get the standard label, button or not.
  expect(screen.getAllByLabelText('有新回复')).toHaveLength(2)
})
