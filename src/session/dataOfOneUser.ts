import { isOthersSession } from './signedInUser'

interface Owned {
  userId: string | null
}

/**
 * For a store that holds the data of one user at a time. Signing out doesn't empty it, so readers compare `userId`
 * with the signed-in user; an answer for somebody whom the store has left meanwhile is not shown.
 *
 * `reading` and `writing` are called before the request. They move the store to the user, and give the function that
 * shows the answer.
 */
export function dataOfOneUser<Data extends object>(
  set: (change: Partial<Data> | (Data & Owned)) => void,
  get: () => Owned,
  nothing: Data,
) {
  /** Readings and writes are counted. Of each part only what is newer than the shown value may take its place. */
  let turn = 0
  const shownSince = new Map<string, number>()

  /** A request of an earlier user may still go on; it takes nothing away from the one who is signed in. */
  const moveTo = (userId: string) => {
    if (get().userId !== userId && !isOthersSession(userId)) set({ ...nothing, userId })
  }

  return {
    reading(userId: string) {
      moveTo(userId)
      turn += 1
      const own = turn
      return (answer: Partial<Data>): Partial<Data> => {
        if (get().userId !== userId) return {}
        const upToDate = Object.entries(answer).filter(([part]) => (shownSince.get(part) ?? 0) <= own)
        for (const [part] of upToDate) shownSince.set(part, own)
        const shown = Object.fromEntries(upToDate) as Partial<Data>
        set(shown)
        return shown
      }
    },

    writing(userId: string) {
      moveTo(userId)
      return (answer: Partial<Data>): void => {
        if (get().userId !== userId) return
        turn += 1
        for (const part of Object.keys(answer)) shownSince.set(part, turn)
        set(answer)
      }
    },
  }
}
