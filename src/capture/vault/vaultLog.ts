import { now } from '@/platform/clock'
import { monotonicNow } from '@/platform/monotonicClock'
import { appendText, deleteFile, listFiles, readText } from '@/platform/storage/files'
import { fieldsOf, parseJson } from '@/server/readers'
import { asciiJson } from '../pointsJson'
import { archiveIntoVault, type OfflineVault, type VaultAddition } from './offlineVault'

// While a server refuses batch after batch, the vault's file is written anew all the time, and a power cut takes the
// last minutes of it. So what is added goes into a log first, which only grows: it is on the disk before the
// place that it came from has let go of it.

const FOLDER = 'ranvik-offline-vault-log'
/** By then the vault's file has settled. */
const KEPT_MS = 180_000

/** The parts that this run of the app has begun; the last one takes what is added. */
const own: { name: string; since: number }[] = []

export const deletePartLater = (name: string, afterMs = KEPT_MS): void => {
  setTimeout(() => void deleteFile(`${FOLDER}/${name}`).catch(() => {}), afterMs)
}

/** Rejects when it could not be written. */
export async function logAdditions(additions: readonly VaultAddition[]): Promise<void> {
  let part = own.at(-1)
  if (!part || monotonicNow() - part.since >= KEPT_MS) {
    part = { name: `${now()}-${Math.random().toString(36).slice(2)}`, since: monotonicNow() }
    own.push(part)
    deletePartLater(part.name, 2 * KEPT_MS)
  }
  // A line that was cut off must not spoil the next one.
  await appendText(`${FOLDER}/${part.name}`, `\n${additions.map(asciiJson).join('\n')}\n`)
}

/** The vault with what earlier runs of the app have logged, and the parts that it came from. Never fails. */
export async function withLogged(stored: OfflineVault): Promise<{ vault: OfflineVault; parts: string[] }> {
  const parts = (await listFiles(FOLDER).catch(() => [])).filter((part) => own.every(({ name }) => name !== part))
  let vault = stored
  for (const part of parts) {
    const text = await readText(`${FOLDER}/${part}`).catch(() => null)
    for (const line of text?.split('\n') ?? []) {
      const { userId, journeys, nodePassGroups, now: at } = fieldsOf(parseJson(line))
      if (typeof userId !== 'string' || typeof at !== 'number') continue
      vault = archiveIntoVault(vault, { userId, journeys, nodePassGroups, now: at } as VaultAddition)
    }
  }
  return { vault, parts }
}
