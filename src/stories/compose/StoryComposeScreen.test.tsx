// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { StoryComposeScreen } from './StoryComposeScreen'

const { state, moods } = devServer()
afterEach(cleanup)

test('a wish that found no network is not sent by itself once the user has changed it', async () => {
  state.results.release('stage-yadan-1', 'final')
  await signIn(LINYUAN)
  render(<StoryComposeScreen eventId="event-yadan" stageId="stage-yadan-1" />)
  const write = await screen.findByRole('button', { name: '开始写' })
  const calm = moods.unreachable({ method: 'POST', path: '/stories' })
  fireEvent.click(write)
  await screen.findByText('网络不通，联网后再试。')
  fireEvent.click(screen.getByText('第一次和老爸一起出发，多写写他'))
  calm()
  await act(async () => void window.dispatchEvent(new Event('online')))
  // Long enough for what mustn't come.
  await act(() => new Promise((resolve) => setTimeout(resolve, 300)))
  expect(state.stories.list()).toEqual([])

  fireEvent.click(write)
  await waitFor(() => expect(state.stories.list()).toHaveLength(1))
})
