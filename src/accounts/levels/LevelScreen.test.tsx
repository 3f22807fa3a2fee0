// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { LINYUAN, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { useGrowthStore } from '../growth/growthStore'
import { LevelScreen } from './LevelScreen'

const { state, moods } = devServer()

// Both stores outlive a test, so they are replaced as a whole. The session starts out hydrated
// with nobody signed in.
beforeEach(() => {
  state.reset()
  moods.calm()
  useAuthStore.setState({ ...useAuthStore.getInitialState(), isHydrated: true }, true)
  useGrowthStore.setState(useGrowthStore.getInitialState(), true)
})
// The queries search the whole document and would otherwise find the page of the test before.
afterEach(cleanup)

it('shows where the user stands and what comes next', async () => {
  await signIn(LINYUAN)
  render(<LevelScreen />)
  // `getByText` throws when nothing matches, so the bare call is a check in itself.
  screen.getByText('正在加载探索等级…')
  await screen.findByRole('img', { name: '等级之路：一共 10 级，你在第 5 级' })
  screen.getByRole('progressbar', { name: '当前等级进度 30%' })
  // These sentences run across nested elements, which a query for one element's text would miss;
  // `textContent` joins them without gaps.
  const text = document.body.textContent
  expect(text).toContain('3,460 探索值')
  expect(text).toContain('再得 1,540 探索值，升到 Lv.6 越岭者升级奖励：图鉴头像「雪线」')
  expect(text).toContain('完成赛段（参赛者）')
  expect(text).toContain('最近 8 条')
})

it('opens each list by itself', async () => {
  await signIn(LINYUAN)
  render(<LevelScreen />)
  const all = await screen.findByRole('button', { name: '展开全部 10 级' })
  fireEvent.mouseDown(all)
  // The press dims the toggle to the 0.7 that `MoreToggle` sets.
  await waitFor(() => expect(getComputedStyle(all).opacity).toBe('0.7'))
  fireEvent.click(all)
  screen.getByText('问路人')
  // The rules are still folded after the ladder was opened.
  screen.getByText('展开全部 9 种')
  fireEvent.click(screen.getByText('展开全部 8 条'))
  screen.getByText(/阿克塞老县城/)
  // Two lists are open here; the first 收起 in the document belongs to the ladder.
  fireEvent.click(screen.getAllByText('收起')[0] as HTMLElement)
  expect(screen.queryByText('问路人')).toBeNull()
  screen.getByText(/阿克塞老县城/)
})

it('keeps what it shows when a load fails, but nothing of another user', async () => {
  await signIn(LINYUAN)
  render(<LevelScreen />)
  await screen.findByText('3,460')

  // Only the level request fails, so signing in still works.
  moods.unreachable({ path: '/level' })
  await act(() => signIn(LINYUAN))
  screen.getByText('3,460')
  await act(() => signIn(SUHE))
  // The second user has nothing held yet, so the failure takes the whole page and offers a retry.
  expect(screen.queryByText('3,460')).toBeNull()
  await screen.findByText('探索等级加载失败，联网后再试。')

  moods.calm()
  fireEvent.click(screen.getByText('重试'))
  await screen.findByText('135')
})

it('asks who is not signed in to do so', () => {
  render(<LevelScreen />)
  screen.getByText('登录后可以查看探索等级。')
})
