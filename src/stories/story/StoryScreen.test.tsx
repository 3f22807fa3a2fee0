// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { askAgain } from '@/server/answers'
import { currentAccessToken } from '@/session/signedInUser'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { STORY_ORDER } from '../../../test/storyOrder'
import { StoryScreen } from './StoryScreen'
import { createStory, deleteStory } from './storyApi'
import type { Story } from './storyRecords'

const { state, moods } = devServer()

const press = (name: string) => fireEvent.click(screen.getAllByRole('button', { name })[0] as HTMLElement)

let story: Story

// A fresh story is made for each run, after the server state and its moods are reset, because the
// first test deletes the story and both tests disturb the server's answers.
beforeEach(async () => {
  state.reset()
  moods.calm()
  state.stories.writingMs = 0
  state.results.release('stage-yadan-1', 'final')
  await signIn(LINYUAN)
  story = await createStory(currentAccessToken() ?? '', STORY_ORDER)
})
afterEach(cleanup)

// The flag decides how the page learns of the deletion: by asking again while mounted, or by being
// unmounted before it and rendered anew after it.
test.each([
  ['while it is open', false],
  ['before it is opened again', true],
])('a story that was read here and is deleted elsewhere %s is not there any more', async (_, isLeft) => {
  const { unmount } = render(<StoryScreen id={story.id} />)
  await screen.findByRole('button', { name: '编辑' })
  if (isLeft) unmount()
  await deleteStory(currentAccessToken() ?? '', story.id)
  if (isLeft) render(<StoryScreen id={story.id} />)
  else await act(askAgain)
  await screen.findByText('打不开')
  // Once the page has said that the story is gone, a request that fails must not bring the copy
  // read earlier back on screen.
  moods.unreachable()
  await act(askAgain)
  expect(screen.queryByRole('button', { name: '编辑' })).toBeNull()
})

test('a deletion that failed hides nothing of what is told next', async () => {
  render(<StoryScreen id={story.id} />)
  await screen.findByRole('button', { name: '编辑' })
  press('更多')
  fireEvent.click(screen.getByRole('menuitem', { name: '删除这篇故事' }))
  moods.refuse(503, { method: 'DELETE' })
  // The question is taken out of the queue before the dialog is closed, so that its delete button
  // can still be pressed by hand below.
  const [question] = useDialogStore.getState().queue
  useDialogStore.getState().close()
  await act(async () => question?.buttons?.find(({ text }) => text === '删除')?.onPress?.())
  await screen.findByText('删除失败，请稍后再试。')

  // The error of the failed deletion takes precedence over notices on the page. The message about
  // the blank title is seen only if going on with the story has cleared that error.
  press('编辑')
  fireEvent.change(screen.getByRole('textbox', { name: '标题' }), { target: { value: ' ' } })
  press('保存')
  await screen.findByText('标题不能为空')
})
