// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { buildPhotoRecord } from '@/capture/photos/journeyPhoto'
import { usePhotoStore } from '@/capture/photos/photoStore'
import { askAgain } from '@/server/answers'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { router } from '../../../test/expoRouter'
import { StoryComposeScreen } from './StoryComposeScreen'

const { state, moods } = devServer()
afterEach(cleanup)

// Each row holds a name, the words that the page must show, the disturbance, and the number of
// POST requests that may have gone out after a single press: two when the network fails, one when
// the server refuses.
test.each([
  ['found no network', '网络不通，联网后再试。', () => moods.unreachable({ method: 'POST', path: '/stories' }), 2],
  [
    'was refused',
    '今天写满了。',
    () => moods.refuse(409, { method: 'POST', path: '/stories', detail: '今天写满了。' }),
    1,
  ],
])('a wish that %s is sent again by its writer alone', async (_, words, disturb, tries) => {
  state.reset()
  state.results.release('stage-yadan-1', 'final')
  await signIn(LINYUAN)
  render(<StoryComposeScreen eventId="event-yadan" stageId="stage-yadan-1" />)
  const write = await screen.findByRole('button', { name: '开始写' })
  const calm = disturb()
  fireEvent.click(write)
  await screen.findByText(words)
  calm()
  // The return of the network is an occasion on which something might send the order by itself, so
  // the requests are counted only after it.
  await act(async () => void window.dispatchEvent(new Event('online')))
  // Long enough for what mustn't come.
  await act(() => new Promise((resolve) => setTimeout(resolve, 300)))
  expect(state.requestsTo('/stories').filter(({ method }) => method === 'POST')).toHaveLength(tries)

  // The failed order must not block the next press, and one story must come of both presses.
  fireEvent.click(write)
  await waitFor(() => expect(state.stories.list()).toHaveLength(1))
})

// The last column lists the dialog messages expected after the second press: none for an unchanged
// order, one for a changed order.
test.each([
  ['the same', []],
  ['another one', ['这篇故事可能是按第一次的要求写的。']],
])('an order whose answer was lost, and then %s', async (second, told) => {
  state.reset()
  state.results.release('stage-yadan-1', 'final')
  await signIn(LINYUAN)
  render(<StoryComposeScreen eventId="event-yadan" stageId="stage-yadan-1" />)
  const write = await screen.findByRole('button', { name: '开始写' })
  // Unlike an unreachable server, this one gets the order and only its answer goes missing, so the
  // second press meets a story that already exists.
  const calm = moods.loseAnswer({ method: 'POST', path: '/stories' })
  fireEvent.click(write)
  await screen.findByText('网络不通，联网后再试。')
  calm()
  // This changes the requirements but not the `clientRequestId`, which is why the first story
  // comes back and the user has to be told.
  if (second === 'another one') fireEvent.click(screen.getByText('结尾感谢一起出发的伙伴'))
  // The mock router is shared, so a call from an earlier test could satisfy the wait below too
  // soon.
  router.replace.mockClear()
  fireEvent.click(write)
  await waitFor(() => expect(router.replace).toHaveBeenCalled())
  expect(useDialogStore.getState().queue.map(({ message }) => message)).toEqual(told)
  expect(state.stories.list()).toHaveLength(1)
})

test('who waits for the results can write as soon as they are out', async () => {
  state.reset()
  await signIn(LINYUAN)
  render(<StoryComposeScreen eventId="event-yadan" stageId="stage-yadan-1" />)
  const write = await screen.findByRole<HTMLButtonElement>('button', { name: '开始写' })
  // No results are released yet, so the scope can't be written and the button is disabled.
  expect(write.getAttribute('aria-disabled')).toBe('true')
  state.results.release('stage-yadan-1', 'final')
  await act(askAgain)
  expect(write.getAttribute('aria-disabled')).not.toBe('true')
  // From then on nothing changes beneath the user's hands.
  const asked = state.requestsTo('/story-options').length
  // The same call that refreshed the page above must now cause no request, because a writable page
  // holds its answer.
  await act(askAgain)
  expect(state.requestsTo('/story-options')).toHaveLength(asked)
})

test('photos that stayed on the phone when the stage ended can still be sent for the story', async () => {
  state.results.release('stage-yadan-1', 'final')
  await signIn(LINYUAN)
  const run = { trackId: 'track-1', eventId: 'event-yadan', stageId: 'stage-yadan-1', roadbookVersionId: 'v1' }
  const moment = { nowMs: Date.now(), clockOffsetMs: 0, lastPoint: null, currentIndex: 3, odometerM: 900 }
  const photo = buildPhotoRecord('photo-1', 'photo-1.jpg', { ...run, ...moment }, null)
  render(<StoryComposeScreen eventId="event-yadan" stageId="stage-yadan-1" />)
  await screen.findByRole('button', { name: '开始写' })
  // The record enters the store only after the form is drawn, so the picker has to follow the
  // store and not just read it once.
  act(() => usePhotoStore.setState({ records: [photo] }))
  fireEvent.click(await screen.findByText('全选'))
  // `getByRole` throws when nothing matches, so this line is the assertion.
  screen.getByRole('button', { name: '同意并上传选中的 1 张' })
})
