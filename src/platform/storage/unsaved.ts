import { onAppStateChange } from '../appState'
import { createEmitter } from '../emitter'
import { onlyLatest } from '../turns'

// Knows whether something can't be saved just now, so that the user is told.

const unsaved = new Set<object>()
const changes = createEmitter<void>()

function note(owner: object, isUnsaved: boolean): void {
  if (unsaved.has(owner) === isUnsaved) return
  if (isUnsaved) unsaved.add(owner)
  else unsaved.delete(owner)
  changes.emit()
}

export const hasUnsaved = (): boolean => unsaved.size > 0

export const onUnsavedChange = changes.subscribe

const NEXT_TRY_MS = 10_000
const AFTER_TYPING_MS = 500

/** What saves the words that are being typed. */
const typed = new Map<object, () => void>()
// The system may end the app as soon as another one is in front.
onAppStateChange(() => {
  for (const saveIt of [...typed.values()]) saveIt()
})

/**
 * For whoever can do nothing about a write that fails: it is tried again until it is there, and the user is told
 * meanwhile. Of several, only the latest counts.
 */
export function untilSaved() {
  const own = {}
  const begin = onlyLatest()
  let nextTry: ReturnType<typeof setTimeout> | undefined

  function end(): void {
    clearTimeout(nextTry)
    typed.delete(own)
  }

  /** Resolves after the first try; never rejects. */
  async function save(write: () => Promise<unknown>): Promise<void> {
    end()
    const isLatest = begin()
    const isSaved = await write().then(
      () => true,
      () => false,
    )
    if (!isLatest()) return
    note(own, !isSaved)
    if (!isSaved) nextTry = setTimeout(() => void save(write), NEXT_TRY_MS)
  }

  return {
    save,
    /** For what is being typed: saves it once the user stops, or turns to another app. */
    soon(saveIt: () => void): void {
      end()
      typed.set(own, saveIt)
      nextTry = setTimeout(saveIt, AFTER_TYPING_MS)
    },
    /** Nothing of it is wanted any more. */
    giveUp(): void {
      end()
      begin()
      note(own, false)
    },
  }
}
