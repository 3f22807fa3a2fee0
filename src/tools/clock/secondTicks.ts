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
      // A clock that was put back has its next second sooner than the one that was waited for.
      if (now < second) return waitFor(Math.min(second, now + msToNextSecond(now)))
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
