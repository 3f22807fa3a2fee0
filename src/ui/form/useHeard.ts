import { useEffect, useEffectEvent } from 'react'
import { foundFor, type Making } from '@/server/confirmed'
import type { useForm } from './useForm'

type Form = Pick<ReturnType<typeof useForm<object>>, 'typed' | 'busy' | 'isTold' | 'run'>

/**
 * For a page that follows what its form makes: it may hear first that this is made, by a try whose answer was lost or on
 * another device. Then the form ends as after any other look, and `done` is told whether that may be something else than
 * stands in it now. A form in which nothing was typed is just over.
 */
export function useHeard<T extends object>(
  { typed, busy, isTold, run }: Form,
  making: () => Making,
  made: T | null,
  done: (made: T) => unknown,
  close = () => {},
): void {
  const isOver = made !== null && !busy
  const end = useEffectEvent(() => {
    if (made && !isTold && Object.keys(typed).length > 0) void run(async () => foundFor(making(), made), done)
    else close()
  })
  useEffect(() => {
    if (isOver) end()
  }, [isOver])
}
