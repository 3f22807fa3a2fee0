import { useEffect } from 'react'
import { longTick, tick } from '@/ui/cues'
import { correctedNow } from './clockStore'
import { msToNextSecond } from './clockTexts'

/** Sounds every whole second, each once: a timer may come a little before its time. Gives the end of it. */
export function startSecondTicks(): () => void {
  let timer: ReturnType<typeof setTimeout>
  const waitFor = (second: number) => {
    timer = setTimeout(() => {
      const now = correctedNow()
      if (now < second) return waitFor(second)
      if (Math.floor(now / 1000) % 60 === 0) longTick()
      else tick()
      waitFor(now + msToNextSecond(now))
    }, second - correctedNow())
  }
  const now = correctedNow()
  waitFor(now + msToNextSecond(now))
  return () => clearTimeout(timer)
}

export function useSecondTicks(isOn: boolean): void {
  useEffect(() => (isOn ? startSecondTicks() : undefined), [isOn])
}
