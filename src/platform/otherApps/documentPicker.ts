import { readAsStringAsync } from 'expo-file-system/legacy'
import type { FilePlace } from '../storage/filePlace'

export interface PickedFile {
  /** A copy of the app's own, which the system may clear later. */
  place: FilePlace
  name: string
  /** Null when the phone doesn't know it. */
  type: string | null
  sizeBytes: number | null
}

export interface PickedText {
  name: string
  content: string
}

/** Lets the user choose a file of any kind; null when nothing was chosen. */
export async function pickFile(): Promise<PickedFile | null> {
  const { getDocumentAsync } = await import('expo-document-picker')
  const { assets } = await getDocumentAsync({ type: '*/*', copyToCacheDirectory: true })
  const file = assets?.[0]
  return file ? { place: file.uri, name: file.name, type: file.mimeType ?? null, sizeBytes: file.size ?? null } : null
}

/** Lets the user choose a file and reads it as UTF-8; null when nothing was chosen. */
export async function pickTextFile(): Promise<PickedText | null> {
  const file = await pickFile()
  return file && { name: file.name, content: await readAsStringAsync(file.place) }
}
