import { useEffect, useRef, useState } from 'react'
import { onAppStateChange } from '@/platform/appState'
import { now } from '@/platform/clock'
import type { ConfirmedEnds } from './confirmedEnd'
import { FINISH_UNDO_MS, type FinishNote, type PendingFinish } from './finishRules'

/** `unmounted`: the screen that asked for the finish has gone, so there is nowhere to lead on from. */
type OnFinish = (note: FinishNote | null, how: { unmounted: boolean }) => unknown

/** Where the end is kept meanwhile, and of which run it is. */
interface Kept {
  ends: ConfirmedEnds
  run: string | null
}

/**
 * A finish that can be taken back for ten seconds. Leaving the screen or the app makes it count at once: a timer may
 * stand still in the background.
 */
export function useDeferredFinish(onFinish: OnFinish, kept?: Kept) {
  const [pending, setPending] = useState<PendingFinish | null>(null)
  const latest = useRef({ pending, onFinish })
  useEffect(() => {
    latest.current = { pending, onFinish }
  })

  /** Ends the run, once for each finish, whatever asks for it first. */
  const carryOut = useRef((how: { unmounted: boolean }) => {
    const { pending: asked, onFinish: finish } = latest.current
    if (!asked) return
    latest.current.pending = null
    if (!how.unmounted) setPending(null)
    void finish(asked.note, how)
  }).current

  useEffect(() => {
    if (!pending) return
    const wait = Math.max(0, Math.min(FINISH_UNDO_MS, pending.deadline - now()))
    const timer = setTimeout(() => carryOut({ unmounted: false }), wait)
    const stopWatching = onAppStateChange((state) => state === 'background' && carryOut({ unmounted: false }))
    return () => {
      clearTimeout(timer)
      stopWatching()
    }
  }, [pending, carryOut])

  useEffect(() => () => carryOut({ unmounted: true }), [carryOut])

  return {
    pending,
    schedule(note: FinishNote | null) {
      const at = now()
      setPending({ note, deadline: at + FINISH_UNDO_MS })
      if (kept?.run) void kept.ends.keep({ run: kept.run, note, at })
    },
    undo() {
      setPending(null)
      void kept?.ends.drop()
    },
  }
}
