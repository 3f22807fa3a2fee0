import { readSecret, writeSecret } from '@/platform/storage/secureStore'
import { oneAfterAnother } from '@/platform/turns'
import { parseJson, textsOf } from '@/server/readers'

const MAX_SEEN = 200

export const markSeen = (list: string[], item: string): string[] =>
  [item, ...list.filter((seen) => seen !== item)].slice(0, MAX_SEEN)

export const parseSeen = (text: string | null | undefined): string[] => textsOf(parseJson(text ?? null))

/** Marks made at the same time would otherwise undo each other. */
const inTurn = oneAfterAnother()

/** Which items of one kind the user has already seen, newest first. Nothing here ever throws. */
export function createSeenList(key: string) {
  const change = (edit: (list: string[]) => string[]): Promise<void> =>
    inTurn(async () => {
      try {
        const list = parseSeen(await readSecret(key))
        const next = edit(list)
        if (next !== list) await writeSecret(key, JSON.stringify(next))
      } catch {
        // The stored list stays as it was.
      }
    })

  /** Null when the store can't be read. */
  const load = () => readSecret(key).then(parseSeen, () => null)

  return {
    load,
    /** Also true when the store can't be read, so that nothing is called new by mistake. */
    has: async (item: string) => (await load())?.includes(item) ?? true,
    /** True until the first write, an empty list included: its owner then marks all that exists as seen. */
    isFresh: () =>
      readSecret(key).then(
        (text) => text === null,
        () => false,
      ),
    mark: (item: string) => change((list) => (list[0] === item ? list : markSeen(list, item))),
    /** The first item becomes the newest. */
    markMany: (items: string[]) => change((list) => items.reduceRight(markSeen, [...list])),
  }
}
/** @public */
export type SeenList = ReturnType<typeof createSeenList>
