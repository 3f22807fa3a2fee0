// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { askAgain } from '@/server/answers'
import { currentAccessToken } from '@/session/signedInUser'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { STORY_ORDER } from '../../../test/storyOrder'
import { createStory } from '../story/storyApi'
import { StorySubmitScreen } from './StorySubmitScreen'

/**
 * Both cases below share this server, so each resets it before it starts.
 */
const { state, moods } = devServer()
afterEach(cleanup)

const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))
const isAnonymous = () => screen.getByRole<HTMLInputElement>('switch', { name: '匿名' }).checked
/**
 * The test takes nothing out of the queue, so index 0 stays the first dialog shown and later ones
 * line up behind it.
 */
const dialog = () => useDialogStore.getState().queue[0]

// The first attempt reaches the server but its answer doesn't reach the page: the server holds the
// signed version while the form already says anonymous. Pressing again and merely asking again
// must both end in the same notice.
test.each<[string, () => unknown]>([
  ['sent again', () => press('提交投稿')],
  ['left standing until the page hears of the first', () => act(() => askAgain())],
])('a story whose writer turns anonymous after a lost answer, %s', async (_, goOn) => {
  state.reset()
  state.stories.writingMs = 0
  state.results.release('stage-yadan-1', 'final')
  useDialogStore.setState({ queue: [] })
  await signIn(LINYUAN)
  const { id } = await createStory(currentAccessToken() ?? '', STORY_ORDER)
  render(<StorySubmitScreen id={id} />)
  fireEvent.click(await screen.findByRole('checkbox'))
  await waitFor(() => expect(screen.getByLabelText('署名')).toHaveProperty('value', '老林在路上'))
  const calm = moods.loseAnswer({ path: '/site-submission' })
  press('提交投稿')
  await screen.findByText('网络不通，联网后再试。')
  fireEvent.click(screen.getByRole('switch', { name: '匿名' }))
  calm()
  await goOn()
  await waitFor(() =>
    expect(dialog()?.message).toBe('官网收到的是之前提交的内容，署名「老林在路上」。要改，先撤回再重新投稿。'),
  )

  // The wish stands when the story is sent anew.
  press('撤回投稿')
  // Index 1 of the queue is the question about withdrawing; index 1 of its buttons is 撤回, after
  // the one that cancels.
  await act(async () => useDialogStore.getState().queue[1]?.buttons?.[1]?.onPress?.())
  await screen.findByRole('button', { name: '重新投稿' })
  expect(isAnonymous()).toBe(true)
  press('重新投稿')
  await screen.findByText('署名 Ranvik参与者')
  // Still the notice and the question: the anonymous submission arrived as chosen, so no third
  // dialog came up.
  expect(useDialogStore.getState().queue).toHaveLength(2)
})
