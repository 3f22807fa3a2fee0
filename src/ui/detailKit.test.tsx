// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { ActionBar, DetailHero, FactGrid, InfoRows, TagRow } from './detailKit'

// Queries on `screen` search the whole document, so a tree left over from one test could answer
// for the next.
afterEach(cleanup)

/**
 * An empty string is what counts as having no value.
 */
const EMPTY = { label: '费用', value: '' }
const FILLED = { label: '全程', value: '186 公里' }

test('facts, rows and tags without content draw nothing', () => {
  const { container } = render(
    <>
      <FactGrid items={[EMPTY]} />
      <InfoRows rows={[EMPTY]} />
      <TagRow tags={[]} />
    </>,
  )
  // Stricter than a check for missing text: an empty card or wrapper would fail here too.
  expect(container.innerHTML).toBe('')
})

test('facts and rows leave out what has no value', () => {
  const { container, rerender } = render(<FactGrid items={[EMPTY, FILLED]} />)
  // In the grid the value stands above its label, in the rows the label comes first, hence the two
  // orders of the same text.
  expect(container.textContent).toBe('186 公里全程')
  rerender(<InfoRows rows={[FILLED, EMPTY]} />)
  expect(container.textContent).toBe('全程186 公里')
})

test('the hero leads back and shows a count only when there is one', () => {
  const onBack = vi.fn()
  const { container, rerender } = render(<DetailHero onBack={onBack} count="1/6" />)
  expect(screen.getByText('1/6')).toBeTruthy()
  fireEvent.click(screen.getByRole('button', { name: '返回' }))
  expect(onBack).toHaveBeenCalledOnce()
  // The badge has no text to look for once the count is empty, so the number of elements shows
  // whether its box went away as well.
  const whole = container.querySelectorAll('div').length
  rerender(<DetailHero onBack={onBack} count="" />)
  expect(container.querySelectorAll('div').length).toBeLessThan(whole)
})

test('the action bar acts only when it may', () => {
  const onPress = vi.fn()
  const { rerender } = render(<ActionBar title="报名" action={{ label: '立即报名', onPress, disabled: true }} />)
  fireEvent.click(screen.getByRole('button', { name: '立即报名' }))
  expect(onPress).not.toHaveBeenCalled()
  rerender(<ActionBar title="报名" action={{ label: '立即报名', onPress }} />)
  fireEvent.click(screen.getByRole('button', { name: '立即报名' }))
  expect(onPress).toHaveBeenCalledOnce()
  // With neither `onPress` nor `action`, the bar is plain text and must not offer a button.
  rerender(<ActionBar title="已截止" />)
  expect(screen.queryByRole('button')).toBeNull()
})
