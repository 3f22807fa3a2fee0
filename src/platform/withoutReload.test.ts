import { expect, test, vi } from 'vitest'
import { mayReload, whenMayReload, withoutReload } from './withoutReload'

test('a reload and what it would lose wait for each other, also after a failure', async () => {
  const steps: string[] = []
  let answer = () => {}
  const renewal = withoutReload(async () => {
    await new Promise<void>((resolve) => {
      answer = resolve
    })
    steps.push('renewed')
    throw new Error('refused')
  })
  const reload = withoutReload(async () => void steps.push('reloaded'))
  void whenMayReload().then(() => steps.push(`free: ${mayReload()}`))
  await vi.waitFor(() => expect(mayReload()).toBe(false))
  expect(steps).toEqual([])
  answer()
  await expect(renewal).rejects.toThrow('refused')
  await reload
  await vi.waitFor(() => expect(steps).toEqual(['renewed', 'reloaded', 'free: true']))
})
