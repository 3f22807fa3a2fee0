// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { InputSheet } from './InputSheet'

afterEach(cleanup)

// Typing 75 as the minutes of 10:30:00 gives 10:59:00, and the hour key then steps that result to
// 11:59:00. No blur is fired in between, so a field that waited for the cursor to leave would
// still submit 30 minutes.
test('what is typed into a time counts, also with the cursor still in it', async () => {
  const onSubmit = vi.fn()
  const onClose = vi.fn()
  render(
    <InputSheet
      visible
      title="时间卡"
      fields={[{ key: 'target', label: '目标', kind: 'clock', defaultValue: '10:30:00' }]}
      onSubmit={onSubmit}
      onClose={onClose}
    />,
  )
  fireEvent.change(await screen.findByLabelText('目标，分钟'), { target: { value: '75' } })
  fireEvent.click(screen.getByRole('button', { name: '小时加 1' }))
  fireEvent.click(screen.getByRole('button', { name: '确定' }))
  expect(onSubmit).toHaveBeenCalledWith({ target: '11:59:00' })
  expect(onClose).toHaveBeenCalledOnce()
})

// `onClose` is a bare mock and `visible` stays true, so all three presses meet the same mounted
// sheet: untouched it closes (1 call), after typing the press only takes the focus away (still 1),
// and with the focus gone the next press closes (2).
test('a tap beside the sheet hides the keyboard alone once something was typed', async () => {
  const onClose = vi.fn()
  const fields = [{ key: 'name', label: '名称' }]
  render(<InputSheet visible title="时间卡" fields={fields} onSubmit={() => undefined} onClose={onClose} />)
  const input = await screen.findByLabelText('名称')
  const pressBeside = () => fireEvent.click(screen.getByLabelText('关闭'))
  act(() => input.focus())
  pressBeside()
  expect(onClose).toHaveBeenCalledTimes(1)
  fireEvent.change(input, { target: { value: '青龙峡' } })
  pressBeside()
  expect([onClose.mock.calls.length, document.activeElement === input]).toEqual([1, false])
  pressBeside()
  expect(onClose).toHaveBeenCalledTimes(2)
})

// The string that `onSubmit` returns for the empty kilometres has to appear as the alert, and
// `onClose` must not run.
test('a refused value keeps the sheet open', async () => {
  const onClose = vi.fn()
  render(
    <InputSheet
      visible
      title="里程"
      fields={[{ key: 'km', label: '公里', kind: 'decimal' }]}
      onSubmit={({ km }) => (km === '' ? '请输入里程' : undefined)}
      onClose={onClose}
    />,
  )
  fireEvent.click(await screen.findByRole('button', { name: '确定' }))
  expect(screen.getByRole('alert').textContent).toBe('请输入里程')
  expect(onClose).not.toHaveBeenCalled()
})
