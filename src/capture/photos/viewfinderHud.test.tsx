// @vitest-environment happy-dom
import { render } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { HudLine } from './viewfinderHud'

test('the line follows the drive, also from where speed and box are the same figure', () => {
  const complaints = vi.spyOn(console, 'error')
  const line = (speedKph: number, seqNo: number) => (
    <HudLine hud={{ kind: 'race', speedKph, seqNo, nextWaypointM: 1250 }} />
  )
  // Speed and box are both 12 here, so parts keyed by their own text would share a key. React
  // reports duplicate keys through console.error, which the spy records.
  const { container, rerender } = render(line(12, 12))
  rerender(line(40, 13))
  expect(container.textContent?.replace(/\s+/g, ' ')).toBe('40 km/h 第 13 格 下一航点 1.25 km')
  expect(complaints).not.toHaveBeenCalled()
})
