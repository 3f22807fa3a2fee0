// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { currentPosition, watchPosition } from './location'

type OnPosition = (position: object) => void

/** As browsers have it: the place is told when the first one asks, and to all that are there when it changes. */
class Receiver {
  private readonly watches = new Map<number, OnPosition>()
  private readonly waiting: OnPosition[] = []
  /**
   * The time is fixed when the receiver is made, so the place grows older as the test moves the
   * clock.
   */
  private readonly position = { coords: { latitude: 40, longitude: 93 }, timestamp: Date.now() }
  private last = 0

  watchPosition = (to: OnPosition) => {
    this.last += 1
    this.watches.set(this.last, to)
    // Told in a microtask, after the id is returned. A second watch sets off nothing.
    if (this.watches.size === 1) queueMicrotask(() => this.tell())
    return this.last
  }
  clearWatch = (id: number) => this.watches.delete(id)
  getCurrentPosition = (to: OnPosition) => {
    this.waiting.push(to)
    // Beside a running watch, who asks is left waiting. `currentPosition` therefore has to end all
    // watches before it begins the first anew.
    if (this.watches.size === 0) this.tell()
  }

  private tell() {
    for (const to of [...this.watches.values(), ...this.waiting.splice(0)]) to(this.position)
  }
}

beforeEach(() => {
  // Only the date is faked and stands still, so the difference below is exact, while promises run
  // as usual.
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.stubGlobal('navigator', { geolocation: new Receiver() })
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('who has not moved for a minute is told the place of now, also beside running watches', async () => {
  const stops = [
    await watchPosition(
      () => {},
      () => {},
    ),
    await watchPosition(
      () => {},
      () => {},
    ),
  ]
  for (let minute = 0; minute < 2; minute += 1) {
    vi.setSystemTime(Date.now() + 60_000)
    // The place is at least 60,000 ms old by now; its time is lifted to 5000 ms ago.
    expect(Date.now() - (await currentPosition()).timestamp).toBe(5000)
  }
  for (const stop of stops) stop()
})
