import { File, Paths } from 'expo-file-system'
import * as FileSystem from 'expo-file-system/legacy'
import { addressOf as address } from './filePlace'

// Text files in the app's document folder, named by their path below it.
//
// The older calls do the work: they write off the script thread, and their move replaces the target in one
// step, where the newer ones delete it first.

export async function readText(path: string): Promise<string | null> {
  const { exists } = await FileSystem.getInfoAsync(address(path))
  return exists ? FileSystem.readAsStringAsync(address(path)) : null
}

/** How much text is handed over in one go: many megabytes would hold up the script thread. */
const PIECE_LENGTH = 500_000

function inPieces(text: string | readonly string[]): string[] {
  const pieces = ['']
  for (const part of typeof text === 'string' ? [text] : text) {
    const last = pieces[pieces.length - 1] ?? ''
    if (last.length < PIECE_LENGTH) pieces[pieces.length - 1] = last + part
    else pieces.push(part)
  }
  return pieces
}

export async function writeText(path: string, text: string | readonly string[]): Promise<void> {
  const folder = path.slice(0, path.lastIndexOf('/') + 1)
  if (folder) await FileSystem.makeDirectoryAsync(address(folder), { intermediates: true })
  for (const [index, piece] of inPieces(text).entries()) {
    await FileSystem.writeAsStringAsync(address(path), piece, { append: index > 0 })
  }
}

/** Adds to the end; a kill leaves what was there before. */
export async function appendText(path: string, text: string): Promise<void> {
  await FileSystem.makeDirectoryAsync(address(path.slice(0, path.lastIndexOf('/') + 1)), { intermediates: true })
  await FileSystem.writeAsStringAsync(address(path), text, { append: true })
}

export const moveFile = (from: string, to: string): Promise<void> =>
  FileSystem.moveAsync({ from: address(from), to: address(to) })

/** When a file was written, by the phone's clock; null when nobody knows. */
export async function writtenAt(path: string): Promise<number | null> {
  const info = await FileSystem.getInfoAsync(address(path))
  return info.exists ? info.modificationTime * 1000 : null
}

/** A file, or a folder with everything in it. One that is already gone counts as deleted. */
export const deleteFile = (path: string): Promise<void> => FileSystem.deleteAsync(address(path), { idempotent: true })

/**
 * The names in a folder; none when the folder doesn't exist. That is only asked after a failure: for the answer the
 * package adds up all files in it, thousands of pictures on a phone that is ready for a journey.
 */
export async function listFiles(folder: string): Promise<string[]> {
  try {
    return await FileSystem.readDirectoryAsync(address(folder))
  } catch (error) {
    const { exists } = await FileSystem.getInfoAsync(address(folder))
    if (exists) throw error
    return []
  }
}

/** Reads at once, for the few bytes that must be known before the first screen is built. */
export function readTextNow(path: string): string | null {
  const file = new File(Paths.document, path)
  return file.exists ? file.textSync() : null
}

export function writeTextNow(path: string, text: string): void {
  const file = new File(Paths.document, path)
  if (!file.exists) file.create({ intermediates: true })
  file.write(text)
}
