// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { Text } from 'react-native'
import { expect, test, vi } from 'vitest'
import { storedTask } from '@/events/stageTasks'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useLoaded } from '@/ui/loading/useLoaded'
import { LINYUAN, signIn } from '../../test/accounts'
import { devServer } from '../../test/devServer'
import { ScreenBoundary } from './ScreenBoundary'

vi.mock('@/platform/appControl', () => ({ reloadApp: vi.fn() }))

/**
 * Kept outside the component so that the test can mend the screen between two renders.
 */
const screenState = { broken: true }

function Screen() {
  if (screenState.broken) throw new TypeError("can't read 'km' of undefined")
  return <Text>186 公里</Text>
}

test('a screen that breaks can be tried again, and takes nothing else with it', async () => {
  // React reports errors caught by a boundary through console.error; here they are expected and
  // would only clutter the output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  render(
    <>
      <Text>正在记录轨迹</Text>
      <ScreenBoundary>
        <Screen />
      </ScreenBoundary>
    </>,
  )
  expect(screen.queryByText('这个页面出了点问题')).not.toBeNull()
  expect(screen.queryByText('正在记录轨迹')).not.toBeNull()
  screenState.broken = false
  fireEvent.click(screen.getByRole('button', { name: '再试一次' }))
  // Needs no waiting: tryAgain calls retry before its own first await, so the boundary is reset
  // within the click.
  expect(screen.queryByText('186 公里')).not.toBeNull()
})

const EVENT = 'event-yadan'

function FirstStage() {
  const stage = useWorkbenchStore(({ stageTasksByEvent }) => stageTasksByEvent[EVENT]?.[0]?.stage)
  return <Text>{stage?.stageName.trim()}</Text>
}

/**
 * Handed out in order, one per load. The null gets past the cast in Figure and breaks toFixed,
 * which brings up the boundary; the next load gets 186 and shows 186 公里.
 */
const answers = [{ km: null }, { km: 186 }]

function Figure() {
  const { data } = useLoaded('figure everybody', async () => answers.shift(), '加载失败。')
  return <Text>{data ? `${(data.km as number).toFixed()} 公里` : '正在加载…'}</Text>
}

test.each([
  ['the store has kept', FirstStage, '魔鬼城环线'],
  ['the page has got itself', Figure, '186 公里'],
])(
  'a screen that breaks over an answer that %s is whole again once the server sends a sound one',
  async (_, Page, text) => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    devServer()
    await signIn(LINYUAN)
    const task = storedTask({})
    // The stage exists but its name is an object, so the optional chaining in FirstStage lets it
    // through and trim throws.
    const spoilt = { ...task, stage: { ...task.stage, stageName: {} as string } }
    // Together with the sign-in, these fields let askAnew go on to the server; without
    // mayEventsCome it returns early, and without a selected event it skips the stage tasks.
    useWorkbenchStore.setState({
      mayEventsCome: true,
      selectedEventId: EVENT,
      stageTasksByEvent: { [EVENT]: [spoilt] },
    })
    render(
      <ScreenBoundary>
        <Page />
      </ScreenBoundary>,
    )
    fireEvent.click(await screen.findByRole('button', { name: '再试一次' }))
    expect(await screen.findByText(text)).not.toBeNull()
  },
)
