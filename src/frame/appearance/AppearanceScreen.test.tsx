// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { reloadApp } from '@/platform/appControl'
import { AppDialogHost } from '@/ui/dialogs/AppDialogHost'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { loadAppearancePreference, saveAppearancePreference } from '@/ui/theme'
import { AppearanceScreen } from './AppearanceScreen'

/**
 * Built with `vi.hoisted` because vitest lifts the `vi.mock` factories above the imports, and this
 * object has to exist when they run. The mock reads `recorded` at each call, so a test can switch
 * it on after the screen has been rendered.
 */
const drive = vi.hoisted(() => ({ recorded: false }))
vi.mock('@/capture/recordedDrive', () => ({ isDriveRecorded: () => drive.recorded }))
// Fixed to false, so `drive.recorded` alone decides whether the screen refuses a change.
vi.mock('@/execution/executionStore', () => ({ isStageRunActive: () => false }))
vi.mock('@/platform/appControl', () => ({ reloadApp: vi.fn() }))

const option = (name: string) => screen.getByRole('radio', { name })
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

// The preference and the dialog queue live in modules and outlast a test, so both are put back
// before the screen is rendered. The dialog host is rendered beside the screen because the
// questions appear there, not in the screen itself.
beforeEach(() => {
  drive.recorded = false
  saveAppearancePreference('system')
  useDialogStore.setState({ queue: [] })
  render(
    <>
      <AppearanceScreen />
      <AppDialogHost />
    </>,
  )
})
afterEach(cleanup)

test('the appearance in force is marked, and choosing it again does nothing', () => {
  // Comparing the whole list also proves that no second option is marked.
  expect(screen.getAllByRole('radio', { checked: true })).toEqual([option('跟随系统')])
  fireEvent.click(option('跟随系统'))
  expect(useDialogStore.getState().queue).toEqual([])
})

test('a drive that is being recorded is not interrupted', () => {
  drive.recorded = true
  fireEvent.click(option('深色'))
  expect(screen.getByText('赛段进行中，先不换外观')).toBeTruthy()
  press('知道了')
  expect(useDialogStore.getState().queue).toEqual([])
  expect(loadAppearancePreference()).toBe('system')
})

test('cancelling changes nothing', () => {
  fireEvent.click(option('深色'))
  expect(screen.getByText('换成「深色」？')).toBeTruthy()
  press('取消')
  expect(loadAppearancePreference()).toBe('system')
  expect(reloadApp).not.toHaveBeenCalled()
})

test('a change is saved and reloads the app; if that fails, the screen can be used again', async () => {
  // Replaced by the promise's own `reject` once the reload is asked for, so the test decides when
  // the reload fails.
  let failReload = (_: Error) => {}
  vi.mocked(reloadApp).mockImplementation(
    () =>
      new Promise((_, reject) => {
        failReload = reject
      }),
  )
  fireEvent.click(option('深色'))
  press('换')
  // The choice is already stored while the reload is still pending.
  expect(loadAppearancePreference()).toBe('dark')
  expect(option('正在切换…')).toBeTruthy()
  // A choice made during the switch must not open a second question.
  fireEvent.click(option('浅色'))
  expect(useDialogStore.getState().queue).toEqual([])

  act(() => failReload(new Error('refused')))
  // The rejection reaches the screen's `catch` in a later microtask, so the old label is waited
  // for. The next choice then shows that the lock is gone.
  await waitFor(() => option('深色'))
  fireEvent.click(option('浅色'))
  expect(screen.getByText('换成「浅色」？')).toBeTruthy()
})
