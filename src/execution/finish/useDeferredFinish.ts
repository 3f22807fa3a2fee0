import { useEffect, useRef, useState } from 'react'
import { now } from '@/platform/clock'
import { FINISH_UNDO_MS, type FinishNote, type PendingFinish } from './finishRules'

/** `unmounted`: the screen that asked for the finish has gone, so there is nowhere to lead on from. */
type OnFinish = (note: FinishNote | null, how: { unmounted: boolean }) => void

/** A finish that can be taken back for ten seconds. Leaving the screen makes it count at once. */
export function useDeferredFinish(onFinish: OnFinish) {
  const [pending, setPending] = useState<PendingFinish | null>(null)
  const latest = useRef({ pending, onFinish })
  useEffect(() => {
    latest.current = { pending, onFinish }
  })

  useEffect(() => {
    if (!pending) return
    const timer = setTimeout(
      () => {
        latest.current.pending = null
        setPending(null)
        latest.current.onFinish(pending.note, { unmounted: false })
      },
      Math.max(0, Math.min(FINISH_UNDO_MS, pending.deadline - now())),
    )
    return () => clearTimeout(timer)
  }, [pending])

  useEffect(
    () => () => {
      const left = latest.current
      if (left.pending) left.onFinish(left.pending.note, { unmounted: true })
      left.pending = null
    },
    [],
  )

  return {
    pending,
    schedule: (note: FinishNote | null) => setPending({ note, deadline: now() + FINISH_UNDO_MS }),
    undo: () => setPending(null),
  }
}
