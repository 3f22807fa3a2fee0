// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { Text } from 'react-native'
import { expect, test, vi } from 'vitest'
import { ScreenBoundary } from './ScreenBoundary'

vi.mock('@/platform/appControl', () => ({ reloadApp: vi.fn() }))

const screenState = { broken: true }

function Screen() {
  if (screenState.broken) throw new TypeError("can't read 'km' of undefined")
  return <Text>186 公里</Text>
}

test('a screen that breaks can be tried again, and takes nothing else with it', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  render(
    <>
      <Text>正在记录轨迹</Text>
      <ScreenBoundary>
        <Screen />
      </ScreenBoundary>
    </>,
  )
  expect(screen.queryByText('这个页面出了点问题')).not.toBeNull()
  expect(screen.queryByText('正在记录轨迹')).not.toBeNull()
  screenState.broken = false
  fireEvent.click(screen.getByRole('button', { name: '再试一次' }))
  expect(screen.queryByText('186 公里')).not.toBeNull()
})
