// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { devServer } from '../../../test/devServer'
import { DiscoverSearchScreen } from './DiscoverSearchScreen'

// Takes back refusals that a failed test may have left, so that they don't reach the next one.
afterEach(() => {
  cleanup()
  devServer().moods.calm()
})

const choose = (kind: string) => fireEvent.click(screen.getByRole('radio', { name: kind }))

// One mounted screen goes through all states, so the order counts: both sources fail, then the
// activities alone, then neither.
test('a search tells of the half of the catalogue that is missing, as far as it was asked for', async () => {
  devServer().moods.refuse(503)
  render(<DiscoverSearchScreen />)
  await screen.findByText('没加载出来')
  expect(screen.queryByText(/个结果/)).toBeNull()

  devServer().moods.calm()
  // Limited to one path, so the races load while the activities still fail.
  devServer().moods.refuse(503, { path: '/explore' })
  fireEvent.click(screen.getByText('重试'))
  await screen.findByText('探索活动加载失败，只显示赛事')
  choose('赛事')
  await screen.findByText(/^\d+ 个结果$/)
  // Without races to fall back on, the same failure now takes the place of the list.
  choose('探索')
  await screen.findByText('没加载出来')

  devServer().moods.calm()
  fireEvent.click(screen.getByText('重试'))
  await screen.findByText(/^\d+ 个结果$/)
  fireEvent.change(screen.getByLabelText('搜活动、路线、地点'), { target: { value: '没有这样的' } })
  await screen.findByText('没有找到「没有这样的」相关的活动')
  screen.getByText('0 个结果')
})
