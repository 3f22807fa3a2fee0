// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { LocalCheckin } from '../journey/localJourney'
import { normalizeTrip } from '../trip/exploreTrip'
import { useRefusedCheckins } from './useRefusedCheckins'

test('a check-in that is refused on the way is told once, an earlier one not again', () => {
  const trip = normalizeTrip({ points: ['风口', '孔雀岩'].map((name) => ({ point_key: name, name })) })
  // The client id follows from the place, so a check-in made anew in a later render is still the
  // same one.
  const checkin = (pointKey: string, failed?: string) =>
    ({ clientId: `ck-${pointKey}`, pointKey, ...(failed && { failed }) }) as LocalCheckin
  const onNotice = vi.fn()
  const earlier = checkin('风口', '太早了。')
  // The first look only notes what is already refused, so the earlier one stays untold.
  const { rerender } = renderHook((checkins: LocalCheckin[]) => useRefusedCheckins(checkins, trip, onNotice), {
    initialProps: [earlier],
  })
  rerender([earlier, checkin('孔雀岩')])
  expect(onNotice).not.toHaveBeenCalled()
  rerender([earlier, checkin('孔雀岩', '不在活动时间内。')])
  // A new array runs the effect again, but the id is known by now.
  rerender([earlier, checkin('孔雀岩', '不在活动时间内。')])
  expect(onNotice.mock.calls).toEqual([['孔雀岩的打卡没被接受：不在活动时间内。']])
})
