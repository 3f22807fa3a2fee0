/*
 * Fetches, moves, copies and measures real files, with `at` turning a place into a path. What
 * writes a file first makes the target's folder, so a place may lie in one that does not exist
 * yet. Free space comes from `disk`, which a test can change.
 */
import { copyFile as copy, mkdir, readFile, rename, stat, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { HEAD_BYTES, isPicture } from '../../src/platform/pictures/pictureKind'
import type { DownloadWishes, FilePlace } from '../../src/platform/storage/byteFiles'
import { at } from './files'

// Real files of any kind; a place is a path in the test's document folder or a "file:" address.

export type { DownloadWishes, FilePlace }

/** What the phone has left, for tests of a full one. */
export const disk: { freeBytes: number | null } = { freeBytes: 64 * 1024 ** 3 }

export const cachePlace = (name: string): FilePlace => `cache/${name}`

export async function downloadFile(url: string, to: FilePlace, wishes: DownloadWishes): Promise<number> {
  const { timeoutMs, headers, onProgress, pictureOnly } = wishes
  const answer = await fetch(url, { headers, signal: AbortSignal.timeout(timeoutMs) })
  // The body is read before the status counts. A refused answer writes nothing, and its status is
  // the result.
  const content = Buffer.from(await answer.arrayBuffer())
  if (!answer.ok) return answer.status
  onProgress?.(content.length, content.length)
  // latin1 makes one character of each byte, so none is lost to decoding. Throwing before the
  // write leaves the old file alone.
  if (pictureOnly && !isPicture(content.toString('latin1', 0, HEAD_BYTES))) throw new Error(`Not a picture: ${url}`)
  await mkdir(dirname(at(to)), { recursive: true })
  await writeFile(at(to), content)
  return answer.status
}

export async function keepFile(from: FilePlace, to: FilePlace): Promise<void> {
  await mkdir(dirname(at(to)), { recursive: true })
  // Replaces a file already at the target.
  await rename(at(from), at(to))
}

export async function copyFile(from: FilePlace, to: FilePlace): Promise<void> {
  await mkdir(dirname(at(to)), { recursive: true })
  await copy(at(from), at(to))
}

/**
 * Null for whatever makes stat fail; an empty file gives 0.
 */
export const fileSize = (place: FilePlace): Promise<number | null> =>
  stat(at(place)).then(
    ({ size }) => size,
    () => null,
  )

export const freeBytes = async (): Promise<number | null> => disk.freeBytes

export async function appendFile(
  form: FormData,
  field: string,
  place: FilePlace,
  { name, type }: { name: string; type: string },
): Promise<void> {
  const content = new Blob([await readFile(at(place))], { type })
  // Without the bind, append would lose its form when called on its own.
  const append = form.append.bind(form) as (field: string, part: Blob, name: string) => void
  append(field, content, name)
}
