/*
 * Plays two overlapping starts of the outside receiver's source against a bridge whose starts
 * settle only when the test says so. The first is stopped while it waits and fails after the
 * second has begun; the second must still run and deliver its point.
 */
import { expect, test, vi } from 'vitest'
import type { SourcePoint } from '../trackPoint'

/**
 * Lies after the build date in `deviceTime.ts`, so the source passes it on unshifted.
 */
const FIX_TIME = Date.UTC(2026, 4, 1)

/** The native side: who listens, and the starts that still wait for a receiver. */
const bridge = vi.hoisted(() => ({
  listeners: new Set<(point: unknown) => void>(),
  starts: [] as { resolve(): void; reject(error: Error): void }[],
}))

vi.mock('@/platform/sensors/rawGps', () => ({
  rawGpsBridge: () => ({
    addListener(_: string, listener: (point: unknown) => void) {
      bridge.listeners.add(listener)
      return { remove: () => bridge.listeners.delete(listener) }
    },
    start: () => new Promise<void>((resolve, reject) => bridge.starts.push({ resolve, reject })),
    stop: async () => {},
    getStatus: async () => null,
  }),
}))

const { createRawDirectGpsSource } = await import('./rawStreamSource')

test('a start that was stopped while it looked for the receiver leaves the next one alone', async () => {
  const source = createRawDirectGpsSource()
  const points: SourcePoint[] = []
  source.subscribe((point) => points.push(point))

  const first = source.start()
  await source.stop()
  expect((await source.getStatus()).state).toBe('stopped')
  const second = source.start()
  bridge.starts[0]?.reject(new Error('已经停止'))
  await expect(first).rejects.toThrow('已经停止')
  bridge.starts[1]?.resolve()
  await second
  for (const listener of bridge.listeners) listener({ device_time: FIX_TIME, lat: 40, lng: 94 })
  // One point, not two: the stop removed the first start's listener, and the late failure must not
  // remove the second's.
  expect(points).toHaveLength(1)
  expect(await source.getStatus()).toMatchObject({ state: 'running', lastPointTime: FIX_TIME })
})
