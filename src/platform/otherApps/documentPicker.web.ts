/*
 * Lets the user pick one file through the browser's dialog; an empty choice becomes null.
 */
import { chooseFiles } from './chooseFiles.web'
import type { PickedFile, PickedText } from './documentPicker'

export async function pickFile(): Promise<PickedFile | null> {
  const [file] = await chooseFiles()
  if (!file) return null
  // The object URL keeps the file's data reachable until it is revoked or the page ends.
  return { place: URL.createObjectURL(file), name: file.name, type: file.type || null, sizeBytes: file.size }
}

export async function pickTextFile(): Promise<PickedText | null> {
  const [file] = await chooseFiles()
  return file ? { name: file.name, content: await file.text() } : null
}
