import { readFile } from 'node:fs/promises'
import { at } from './files'

export const readPictureText = (path: string): Promise<string> => readFile(at(path), 'utf8')
/**
 * Null stays null.
 */
export const usePictureUri = (path: string | null): string | null => path && `file://${at(path)}`
