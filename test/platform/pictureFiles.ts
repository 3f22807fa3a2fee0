import { readFile } from 'node:fs/promises'
import { copyFile, downloadFile } from './byteFiles'
import { at, deleteFile } from './files'

export const downloadPicture = (url: string, path: string, timeoutMs: number): Promise<number> =>
  downloadFile(url, path, { timeoutMs, pictureOnly: true })

export const copyPicture = copyFile
export const readPictureText = (path: string): Promise<string> => readFile(at(path), 'utf8')
export const deletePictures = deleteFile
export const usePictureUri = (path: string | null): string | null => path && `file://${at(path)}`
