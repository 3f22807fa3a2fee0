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
  /** How often each part was written: what was read before a write must not bring the old value back. */
  const writes = new Map<string, number>()

  const moveTo = (userId: string) => {
    if (get().userId !== userId) set({ ...nothing, userId })
  }

  return {
    reading(userId: string) {
      moveTo(userId)
      const before = new Map(writes)
      return (answer: Partial<Data>): Partial<Data> => {
        if (get().userId !== userId) return {}
        const upToDate = Object.entries(answer).filter(([part]) => writes.get(part) === before.get(part))
        const shown = Object.fromEntries(upToDate) as Partial<Data>
        set(shown)
        return shown
      }
    },

    writing(userId: string) {
      moveTo(userId)
      return (answer: Partial<Data>): void => {
        if (get().userId !== userId) return
        for (const part of Object.keys(answer)) writes.set(part, (writes.get(part) ?? 0) + 1)
        set(answer)
      }
    },
  }
}
