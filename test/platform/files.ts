/*
 * Keeps texts as files below one document folder, and below the folder of the current phone where
 * a test has several. Paths go through `at`, which looks up the phone at each call. Reading,
 * listing and asking for the time treat a missing file as an ordinary answer, while other errors
 * reach the caller.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { appendFile, mkdir, readdir, readFile, rename, rm, stat, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { phoneInHand } from './phoneInHand'

// The document folder on a real file system: a new one for each test file, or the one the environment names.

export const documentFolder = process.env.RANVIK_DOCUMENTS ?? mkdtempSync(join(tmpdir(), 'ranvik-documents-'))
/**
 * In the phone folder `a`, `x/y.json` becomes `a/x/y.json` in the document folder; a "file:"
 * address ignores both folders.
 */
export const at = (path: string): string =>
  path.startsWith('file:') ? fileURLToPath(path) : join(documentFolder, phoneInHand.getStore()?.folder ?? '', path)

const orWhenMissing =
  <T>(fallback: T) =>
  (error: NodeJS.ErrnoException): T => {
    if (error.code === 'ENOENT') return fallback
    throw error
  }

export const readText = (path: string): Promise<string | null> =>
  readFile(at(path), 'utf8').catch(orWhenMissing<string | null>(null))

/** Used again and again: a save of megabytes would otherwise be mostly the making of its buffer. */
const buffers: Buffer[] = []

export async function writeText(path: string, text: string | readonly string[]): Promise<void> {
  await mkdir(dirname(at(path)), { recursive: true })
  if (typeof text === 'string') await writeFile(at(path), text)
  else await writeParts(path, text)
  // By the clock of the test, which may be a made-up one.
  const now = new Date()
  // The file may be moved or deleted since the write, which is no error here.
  await utimes(at(path), now, now).catch(orWhenMissing(undefined))
}

async function writeParts(path: string, text: readonly string[]): Promise<void> {
  // A UTF-16 unit takes at most three bytes in UTF-8: "é€" has two units, so room is 6, and 5
  // bytes are written.
  const room = 3 * text.reduce((sum, part) => sum + part.length, 0)
  // Taken out of the list until its write is over, so two saves at once never share a buffer. One
  // that is too small is dropped.
  const free = buffers.pop()
  const buffer = free && free.length >= room ? free : Buffer.allocUnsafeSlow(2 * room)
  const length = text.reduce((end, part) => end + buffer.write(part, end), 0)
  // The rest of the buffer holds old or uninitialised bytes, so only the written part goes out.
  await writeFile(at(path), buffer.subarray(0, length))
  buffers.push(buffer)
}

export async function appendText(path: string, text: string): Promise<void> {
  await mkdir(dirname(at(path)), { recursive: true })
  await appendFile(at(path), text)
}

export const writtenAt = (path: string): Promise<number | null> =>
  stat(at(path)).then(({ mtimeMs }) => mtimeMs, orWhenMissing<number | null>(null))

export const moveFile = (from: string, to: string): Promise<void> => rename(at(from), at(to))
export const deleteFile = (path: string): Promise<void> => rm(at(path), { force: true, recursive: true })
export const listFiles = (folder: string): Promise<string[]> => readdir(at(folder)).catch(orWhenMissing<string[]>([]))

export const readTextNow = (path: string): string | null =>
  existsSync(at(path)) ? readFileSync(at(path), 'utf8') : null

export function writeTextNow(path: string, text: string): void {
  mkdirSync(dirname(at(path)), { recursive: true })
  writeFileSync(at(path), text)
}
