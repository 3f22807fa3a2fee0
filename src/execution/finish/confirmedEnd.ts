import { now } from '@/platform/clock'
import { deleteSecret, readSecret, writeSecret } from '@/platform/storage/secureStore'
import { fieldsOf, isFields, numberOrNull, textOrNull } from '@/server/readers'
import type { FinishNote } from './finishRules'

/** An end that was confirmed and can still be taken back. */
interface ConfirmedEnd {
  /** The track of a stage, or the journey of a trip. */
  run: string
  note: FinishNote | null
  /** When it was confirmed. */
  at: number
}

function readEnd(text: string): ConfirmedEnd | null {
  const { run, note, at } = fieldsOf(JSON.parse(text))
  const { early, reason } = fieldsOf(note)
  const id = textOrNull(run)
  if (id === null) return null
  return {
    run: id,
    note: isFields(note) ? { early: early === true, reason: textOrNull(reason) } : null,
    at: numberOrNull(at) ?? now(),
  }
}

/**
 * Keeps a confirmed end from the press on, until it is taken back or the next one takes its place. A phone that is put
 * away or dies finds it again: a run that is still open at the next start of the app is ended before anything more is
 * recorded. It is no secret, but the secure store is on the disk at once, where files take half a minute: a battery that
 * dies sooner would also take the end from the file of the run.
 */
function confirmedEnds(of: 'stage' | 'trip') {
  const key = `ranvik-${of}-end`
  return {
    /** Where the phone refuses, the end holds for as long as the app runs. */
    keep: (end: ConfirmedEnd): Promise<void> => writeSecret(key, JSON.stringify(end)).catch(() => {}),
    /** The driver has taken the end back. */
    drop: (): Promise<void> => deleteSecret(key).catch(() => {}),
    /** The end of a run that is still open; null when nobody has confirmed one. */
    async leftOf(run: string): Promise<ConfirmedEnd | null> {
      const end = await readSecret(key)
        .then((text) => text && readEnd(text))
        .catch(() => null)
      return end && end.run === run ? end : null
    },
  }
}

export type ConfirmedEnds = ReturnType<typeof confirmedEnds>

export const stageEnds = confirmedEnds('stage')
export const tripEnds = confirmedEnds('trip')
