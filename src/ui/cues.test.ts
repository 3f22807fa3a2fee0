/*
 * Runs the cues against mocked sound and vibration modules that write into one shared list, so a
 * test can check both what happened and in which order. The flags in `broken` make a mock fail on
 * demand. Before each test the list and flags are cleared and the cues are imported anew under a
 * fake clock.
 */
import { beforeEach, expect, test, vi } from 'vitest'

// What reaches the phone, in order: the sounds that play and the vibrations.
const felt: string[] = []
const broken = { chime: false, restart: false, haptics: false }

vi.mock('@/platform/media/sounds', () => ({
  createSoundPlayer(asset: string) {
    const name = asset.includes('waypoint') ? 'chime' : 'alarm'
    // Noted before the throw, so a failed attempt leaves a trace too: a second try at the missing
    // chime would show up as another "chime made".
    felt.push(`${name} made`)
    if (broken.chime && name === 'chime') throw new Error('no such sound')
    return {
      async restart() {
        if (broken.restart) throw new Error('not now')
        felt.push(name)
      },
    }
  },
}))

vi.mock('@/platform/screen/haptics', () => {
  const feel = async (what: string) => {
    if (broken.haptics) throw new Error('no vibration')
    felt.push(what)
  }
  return { impact: feel, notify: feel }
})

let cues: typeof import('./cues')

beforeEach(async () => {
  felt.length = 0
  Object.assign(broken, { chime: false, restart: false, haptics: false })
  // The cues keep their players inside the module. Without a reset, a player made by one test
  // would be reused by the next and its "made" entry would be absent.
  vi.resetModules()
  vi.useFakeTimers()
  cues = await import('./cues')
})

test('a sound keeps its player, and the alarm has one of its own', () => {
  cues.chime()
  cues.overspeedAlert()
  cues.chime()
  expect(felt).toEqual(['chime made', 'chime', 'alarm made', 'alarm', 'chime'])
})

test('a passed waypoint chimes, then vibrates twice, 120 ms apart', async () => {
  cues.waypointPassedFeedback()
  await vi.advanceTimersByTimeAsync(119)
  expect(felt).toEqual(['chime made', 'chime', 'success'])
  await vi.advanceTimersByTimeAsync(1)
  expect(felt.at(-1)).toBe('heavy')
})

test('a sound that cannot be had is not tried again, and the rest goes on', async () => {
  broken.chime = true
  cues.finishZoneFeedback()
  cues.chime()
  cues.overspeedAlert()
  await vi.runAllTimersAsync()
  expect(felt).toEqual(['chime made', 'success', 'alarm made', 'alarm'])
})

test('no failure reaches the caller', async () => {
  Object.assign(broken, { restart: true, haptics: true })
  // Goes through whatever the module exports, so a new cue is covered without a change here.
  for (const cue of Object.values(cues)) expect(cue()).toBeUndefined()
  // An escaped rejection would fail the run.
  await vi.runAllTimersAsync()
})
