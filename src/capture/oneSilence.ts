import { isNetworkRequestError, NetworkRequestError } from '@/server/apiRequest'

// The end of a stage asks the server for one thing after the other while the driver watches. On a weak network each of
// them would wait out a limit of its own, for minutes in all. There a server that is silent once is out of reach for all:
// the rest is kept for later at once, as without network. So it is after a minute of slow answers: a day's backlog may take
// a quarter of an hour, and the next stage can't start before this one has ended.

const SILENCE_MS = 15_000
const LONGEST_WATCH_MS = 60_000

interface Watch {
  isOutOfReach: boolean
  timer?: ReturnType<typeof setTimeout>
}

let watch: Watch | null = null
/** Lets go of the requests that are under way. */
const waiting = new Set<(reason: Error) => void>()

function listen(): void {
  if (!watch || watch.isOutOfReach) return
  clearTimeout(watch.timer)
  watch.timer = setTimeout(() => waiting.size > 0 && giveUp(), SILENCE_MS)
}

function giveUp(): void {
  if (!watch) return
  watch.isOutOfReach = true
  for (const letGo of waiting) letGo(new NetworkRequestError())
}

/** While somebody watches `work`, one silence of the server ends all that it asks for, and at the latest a minute does. */
export async function withOneSilence<T>(work: () => Promise<T>): Promise<T> {
  if (watch) return work()
  const own: Watch = { isOutOfReach: false }
  watch = own
  listen()
  const limit = setTimeout(giveUp, LONGEST_WATCH_MS)
  try {
    return await work()
  } finally {
    clearTimeout(limit)
    clearTimeout(own.timer)
    watch = null
  }
}

/**
 * For every request that brings a track to the server. One that is let go may still arrive; sending it again does no
 * harm, as after a lost answer.
 */
export function orSilence<T>(request: () => Promise<T>): Promise<T> {
  if (watch?.isOutOfReach) return Promise.reject(new NetworkRequestError())
  if (waiting.size === 0) listen()
  return new Promise((resolve, reject) => {
    waiting.add(reject)
    request()
      .finally(() => waiting.delete(reject))
      .then(
        (answer) => {
          listen()
          resolve(answer)
        },
        (error) => {
          reject(error)
          if (isNetworkRequestError(error)) giveUp()
        },
      )
  })
}
