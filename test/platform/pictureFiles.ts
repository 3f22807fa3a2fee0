import { copyFile, mkdir, readFile, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { deleteFile, documentFolder } from './files'

const at = (path: string) => join(documentFolder, path)

export async function downloadPicture(url: string, path: string, timeoutMs: number): Promise<number> {
  const answer = await fetch(url, { signal: AbortSignal.timeout(timeoutMs) })
  const picture = Buffer.from(await answer.arrayBuffer())
  if (!answer.ok) return answer.status
  await mkdir(dirname(at(path)), { recursive: true })
  await writeFile(at(path), picture)
  return answer.status
}

export const copyPicture = (from: string, to: string): Promise<void> => copyFile(at(from), at(to))
export const readPictureText = (path: string): Promise<string> => readFile(at(path), 'utf8')
export const deletePictures = deleteFile
export const usePictureUri = (path: string | null): string | null => path && `file://${at(path)}`
