/*
 * Checks how a reload and the steps it must not cut take turns, and that a reload which waited too
 * long is dropped. Timers are fake, and the monotonic clock is a separate number that stays put
 * unless a test moves it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { mayReload, reloadInTurn, whenMayReload, withoutReload } from './withoutReload'

const clock = vi.hoisted(() => ({ time: 0 }))
vi.mock('./monotonicClock', () => ({ monotonicNow: () => clock.time }))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** The sign-in is being renewed, until the test lets the server answer. */
function renewal() {
  let answer = () => {}
  const step = withoutReload(
    () =>
      new Promise<void>((_, refuse) => {
        answer = () => refuse(new Error('refused'))
      }),
  )
  // The rejection is expected from the start, so it never counts as unhandled. The wrapper looks
  // up `answer` when called, since the step replaces it only once its turn comes.
  return { ended: expect(step).rejects.toThrow('refused'), answer: () => answer() }
}

test('a reload waits for what it would lose, and nothing of that begins after it', async () => {
  const steps: string[] = []
  const { ended, answer } = renewal()
  void reloadInTurn(async () => void steps.push('reloaded'))
  void withoutReload(async () => void steps.push('renewed'))
  void whenMayReload().then(() => steps.push('free'))
  await vi.waitFor(() => expect(mayReload()).toBe(false))
  expect(steps).toEqual([])
  answer()
  await ended
  // The reload holds its turn for 5000 ms after it ran: at 4900 the renewal still waits, at 5100
  // it is through.
  await vi.advanceTimersByTimeAsync(4900)
  expect(steps).toEqual(['reloaded'])
  await vi.advanceTimersByTimeAsync(200)
  expect(steps).toEqual(['reloaded', 'renewed', 'free'])
})

test('one that would come too late does not come at all, and whoever waits for it hears so at once', async () => {
  const { ended, answer } = renewal()
  const reload = vi.fn(async () => {})
  const late = expect(reloadInTurn(reload)).rejects.toThrow()
  // Both must move: the timer rejects the waiting caller, and the clock makes the step refuse when
  // its turn comes at last.
  clock.time += 5000
  await vi.advanceTimersByTimeAsync(5000)
  await late
  answer()
  await ended
  await whenMayReload()
  expect(reload).not.toHaveBeenCalled()
})
