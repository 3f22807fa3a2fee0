import { monotonicNow } from './monotonicClock'
import { oneAfterAnother } from './turns'

// A reload of the app drops every answer that is still on its way. What must not be lost like that takes turns with it.

const inTurn = oneAfterAnother()
let underWay = 0

/** For a step that a reload must not cut in two: each waits for the other. */
export async function withoutReload<T>(step: () => Promise<T>): Promise<T> {
  underWay += 1
  try {
    return await inTurn(step)
  } finally {
    underWay -= 1
  }
}

/** Whether a reload would come at once. */
export const mayReload = (): boolean => underWay === 0

/** Resolves when everything that was begun until now is over. */
export const whenMayReload = (): Promise<void> => inTurn(async () => {})

/** After a longer wait the user may have begun to drive, or to write. */
const LONGEST_WAIT_MS = 5000
/** The page goes on for a moment after it was told to end. */
const LAST_MOMENTS_MS = 5000

/** For the reload itself; rejects as soon as it would come too late. Nothing that it would lose begins after it. */
export function reloadInTurn(reload: () => Promise<void>): Promise<void> {
  const orderedAt = monotonicNow()
  const tooLate = new Error('The reload had to wait for too long.')
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(tooLate), LONGEST_WAIT_MS)
    const step = async () => {
      clearTimeout(timer)
      // In the background the timer stands still.
      if (monotonicNow() - orderedAt >= LONGEST_WAIT_MS) throw tooLate
      await reload()
      await new Promise((stays) => setTimeout(stays, LAST_MOMENTS_MS))
    }
    withoutReload(step).then(resolve, reject)
  })
}

const owners = new Map<() => boolean, string>()

/**
 * To be called by whatever holds in memory alone what the user has typed, picked or begun to send: a reload would take it.
 * `what` names it for the user. Gives the function that ends it.
 */
export function keepsInMemory(what: string, isKept: () => boolean): () => void {
  owners.set(isKept, what)
  return () => void owners.delete(isKept)
}

/** What a reload would take now, in words for the user; empty when nothing. */
export function lostByReload(): string {
  const lost = [...owners].flatMap(([isKept, what]) => (isKept() ? [what] : []))
  return lost.length === 0 ? '' : `\n会丢掉的：${lost.join('、')}。`
}
