// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { devServer } from '../../test/devServer'
import { DiscoverScreen } from './DiscoverScreen'

afterEach(() => {
  cleanup()
  devServer().moods.calm()
})

test('when only one half of the catalogue comes, the page says so and can fetch the other', async () => {
  devServer().moods.refuse(503, { path: '/public-events', times: 1 })
  render(<DiscoverScreen />)
  await screen.findByText('随时出发')
  await screen.findByText('没加载出来')
  expect(screen.queryByText('新的活动发布后会出现在这里。')).toBeNull()
  fireEvent.click(screen.getByText('重试'))
  await screen.findByText('雅丹魔鬼城穿越体验赛')
  await waitFor(() => expect(screen.queryByText('没加载出来')).toBeNull())
})
