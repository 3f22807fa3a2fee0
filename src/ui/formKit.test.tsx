// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { Checkbox, Chips, Field, SmallButton } from './formKit'

// Unmounts what was rendered, so that a label used in several tests is found just once.
afterEach(cleanup)

// The four emoji have to count as 4, although they take more than four UTF-16 units. A `max` of 0
// must behave like no `max`.
test.each([
  { value: '', max: 20, counter: '0/20' },
  { value: '沙'.repeat(21), max: 20, counter: '21/20' },
  { value: '🏜🏍⛺🚙', max: 4, counter: '4/4' },
  { value: '沙漠', max: 0, counter: undefined },
  { value: '沙漠', max: undefined, counter: undefined },
])('counts characters as people do: $counter', ({ value, max, counter }) => {
  render(<Field label="名称" value={value} max={max} onChange={() => {}} />)
  // Without a counter the query gives null and `?.` makes it undefined, which is what the last two
  // rows expect.
  expect(screen.queryByText(/^\d+\/\d+$/)?.textContent).toBe(counter)
  expect(screen.getByLabelText<HTMLInputElement>('名称').value).toBe(value)
})

test('a field passes on every change, also beyond the limit', () => {
  const onChange = vi.fn()
  render(<Field label="名称" required value="一二" max={2} onChange={onChange} />)
  // Three characters against a `max` of 2: the whole text must still arrive, not one cut to fit.
  fireEvent.change(screen.getByLabelText('名称'), { target: { value: '一二三' } })
  expect(onChange).toHaveBeenCalledWith('一二三')
})

test('a chip is selected by its exact key, and reports that key', () => {
  const onToggle = vi.fn()
  // The two keys differ in type alone. Comparing them as strings would select both chips.
  const options = [
    { key: 1, label: '数字' },
    { key: '1', label: '文字' },
  ]
  // The second selected key belongs to none of the options and must simply select nothing.
  render(<Chips options={options} selected={['1', '不在其中']} onToggle={onToggle} />)
  const selected = screen.getAllByRole('button').filter((chip) => chip.getAttribute('aria-pressed') === 'true')
  expect(selected.map((chip) => chip.textContent)).toEqual(['文字'])
  fireEvent.click(screen.getByText('数字'))
  expect(onToggle).toHaveBeenCalledWith(1)
})

test('a checkbox changes only when the screen says so', () => {
  const onToggle = vi.fn()
  const { rerender } = render(<Checkbox label="同意" checked={false} onToggle={onToggle} />)
  const isChecked = () => screen.queryByRole('checkbox', { name: '同意', checked: true }) !== null
  // The press lands on the text, not on the box: a string label is part of the checkbox.
  fireEvent.click(screen.getByText('同意'))
  expect(onToggle).toHaveBeenCalledOnce()
  expect(isChecked()).toBe(false)
  // Only this new `checked` from outside may tick the box; the click before it left the box as it
  // was.
  rerender(<Checkbox label="同意" checked onToggle={onToggle} />)
  expect(isChecked()).toBe(true)
})

test('a disabled small button can not be pressed', () => {
  const onPress = vi.fn()
  render(<SmallButton label="删除" disabled onPress={onPress} />)
  // The button must still be found by its role and name while disabled.
  fireEvent.click(screen.getByRole('button', { name: '删除' }))
  expect(onPress).not.toHaveBeenCalled()
})
