import { readAsStringAsync } from 'expo-file-system/legacy'

export interface PickedText {
  name: string
  content: string
}

/** Lets the user choose a file and reads it as UTF-8; null when nothing was chosen. */
export async function pickTextFile(): Promise<PickedText | null> {
  const { getDocumentAsync } = await import('expo-document-picker')
  const { assets } = await getDocumentAsync({ type: '*/*', copyToCacheDirectory: true })
  const file = assets?.[0]
  return file ? { name: file.name, content: await readAsStringAsync(file.uri) } : null
}
