import { now } from '@/platform/clock'
import { jsonFile } from '@/platform/storage/jsonFile'
import { fieldsOf, isFields, numberOrNull, textOrNull } from '@/server/readers'
import type { FinishNote } from './finishRules'

/** An end that was confirmed and can still be taken back. */
export interface ConfirmedEnd {
  /** The track of a stage, or the journey of a trip. */
  run: string
  note: FinishNote | null
  /** When it was confirmed. */
  at: number
}

function readEnd(value: unknown): ConfirmedEnd | null {
  const { run, note, at } = fieldsOf(value)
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
 * Keeps a confirmed end from the press until it was carried out or taken back. A phone that is put away or dies within
 * these seconds has it: the next start of the app carries it out before anything more is recorded.
 */
export function confirmedEnds(of: 'stage' | 'trip') {
  const file = jsonFile(`ranvik-${of}-end.json`, readEnd)
  return {
    /** Without room on the phone the end holds for as long as the app runs. */
    keep: (end: ConfirmedEnd): Promise<void> => file.save(end).catch(() => {}),
    drop: (): Promise<void> => file.remove().catch(() => {}),
    /** What the last run of the app has left of this run; null when there is nothing. */
    async leftOf(run: string): Promise<ConfirmedEnd | null> {
      const end = await file.load()
      return end?.run === run ? end : null
    },
  }
}

export type ConfirmedEnds = ReturnType<typeof confirmedEnds>

export const stageEnds = confirmedEnds('stage')
export const tripEnds = confirmedEnds('trip')
