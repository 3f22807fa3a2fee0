// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { TravelMode } from '../trip/exploreTrip'
import type { RoutePlan } from '../trip/tripApi'
import { useGuidePath } from './useGuidePath'

/**
 * Degrees of latitude for one kilometre, so at(10) lies about 0.09 degrees north of at(0). The
 * line runs along longitude 0 from the equator, where a degree of longitude is about as long, so
 * the same factor serves for going east.
 */
const KM = 1000 / 111_320
const at = (km: number) => ({ lat: km * KM, lng: 0 })
const PLAN: RoutePlan = {
  line: [at(0), at(10)],
  distanceM: 10_000,
  durationS: 1000,
  steps: [{ move: 'left', road: 'G215', note: '' }],
}

/**
 * Hoisted because the mock factories below are moved above the imports and need this object by
 * then. Both tests share it, so each sets the network state it relies on.
 */
const phone: { isOnline: boolean; asked: number; networkReturns: () => void } = vi.hoisted(() => ({
  isOnline: true,
  asked: 0,
  networkReturns: () => {},
}))
vi.mock('@/platform/network', () => ({
  onNetworkReturn: (listener: () => void) => {
    phone.networkReturns = listener
    return () => {}
  },
}))
vi.mock('../trip/tripApi', () => ({
  // Questions are counted before the network is looked at, so failed ones count as well.
  fetchRoutePlan: async () => {
    phone.asked += 1
    if (!phone.isOnline) throw new Error('offline')
    return PLAN
  },
}))

test('in a dead zone the way planned before stays, with what is left of it, until the network returns', async () => {
  const { result, rerender } = renderHook(
    ({ km, mode }: { km: number; mode: TravelMode }) =>
      useGuidePath({ accessToken: 't', from: at(km), to: START, mode, enabled: true }),
    { initialProps: { km: 0, mode: 'drive' } },
  )
  // The async act also waits for the mocked answer, so the state after it is the settled one.
  const go = (km: number, mode: TravelMode = 'drive') => act(async () => rerender({ km, mode }))
  await go(0)
  expect(result.current).toMatchObject({ plan: PLAN, drawn: PLAN })

  phone.isOnline = false
  // Four of ten kilometres lie behind, which leaves 6000 m and 6/10 of 1000 s. A precision of -1
  // allows a difference of less than 5.
  await go(4)
  expect(result.current.plan).toBeNull()
  expect(result.current.drawn).toMatchObject({ line: PLAN.line, steps: [] })
  expect(result.current.drawn?.distanceM).toBeCloseTo(6000, -1)
  expect(result.current.drawn?.durationS).toBeCloseTo(600, -1)

  // The way found before was for driving and can't stand in for a walk, but it is kept for the
  // return to driving.
  await go(4, 'walk')
  expect(result.current.drawn).toBeNull()
  await go(4)

  phone.isOnline = true
  const { asked } = phone
  // A hundred metres are too few for a new question, even though the last one failed and the
  // network is back.
  await go(4.1)
  expect(phone.asked).toBe(asked)
  await act(async () => phone.networkReturns())
  expect(result.current.plan).toEqual(PLAN)
  // The question before was answered, so another return of the network asks nothing: one more in
  // total.
  await act(async () => phone.networkReturns())
  expect(phone.asked).toBe(asked + 1)
})

test('without network, a way that was left is no way any more', async () => {
  phone.isOnline = true
  const { result, rerender } = renderHook(
    ({ eastKm }) =>
      useGuidePath({ accessToken: 't', from: { ...at(9), lng: eastKm * KM }, to: START, mode: 'drive', enabled: true }),
    { initialProps: { eastKm: 0 } },
  )
  const go = (eastKm: number) => act(async () => rerender({ eastKm }))
  await go(0)
  phone.isOnline = false
  // Eight kilometres beside the line there is no rest to draw, although the destination and the
  // mode are the same.
  await go(8)
  expect(result.current).toEqual({ plan: null, drawn: null, loading: false })
})

/**
 * Read only while the tests run, when the module is complete, so it may stand below them. One
 * shared object also keeps the destination identical from render to render.
 */
const START = at(10)
