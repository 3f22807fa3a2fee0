// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { test } from 'vitest'
import { currentAccessToken } from '@/session/signedInUser'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { FIRST_FACTS } from '../compose/composeForm'
import { StoryScreen } from './StoryScreen'
import { createStory } from './storyApi'

const { state, moods } = devServer()

const press = (name: string) => fireEvent.click(screen.getAllByRole('button', { name })[0] as HTMLElement)

test('a deletion that failed hides nothing of what is told next', async () => {
  state.stories.writingMs = 0
  state.results.release('stage-yadan-1', 'final')
  await signIn(LINYUAN)
  const story = await createStory(currentAccessToken() ?? '', {
    eventId: 'event-yadan',
    stageId: 'stage-yadan-1',
    style: '纪实',
    length: '中',
    options: FIRST_FACTS,
    requirements: '',
    clientRequestId: 'r1',
  })
  render(<StoryScreen id={story.id} />)
  await screen.findByRole('button', { name: '编辑' })
  press('更多')
  fireEvent.click(screen.getByRole('menuitem', { name: '删除这篇故事' }))
  moods.refuse(503, { method: 'DELETE' })
  const [question] = useDialogStore.getState().queue
  useDialogStore.getState().close()
  await act(async () => question?.buttons?.find(({ text }) => text === '删除')?.onPress?.())
  await screen.findByText('删除失败，请稍后再试。')

  press('编辑')
  fireEvent.change(screen.getByRole('textbox', { name: '标题' }), { target: { value: ' ' } })
  press('保存')
  await screen.findByText('标题不能为空')
})
