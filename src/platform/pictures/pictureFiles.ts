import { readAsStringAsync } from 'expo-file-system/legacy'
import { copyFile, downloadFile } from '../storage/byteFiles'
import { addressOf, type FilePlace } from '../storage/filePlace'
import { deleteFile } from '../storage/files'

/**
 * Gives the status of the server's answer; the picture is stored when that is a success. Rejects when no whole
 * picture arrived or could be written.
 */
export const downloadPicture = (url: string, to: FilePlace, timeoutMs: number): Promise<number> =>
  downloadFile(url, to, { timeoutMs, pictureOnly: true })

export const copyPicture = copyFile

/** For pictures that are texts themselves. */
export const readPictureText = (place: FilePlace): Promise<string> => readAsStringAsync(addressOf(place))

/** Deletes a folder with everything in it. */
export const deletePictures = deleteFile

/** What an image can show a picture of the phone by; null until it is there. */
export const usePictureUri = (place: FilePlace | null): string | null => place && addressOf(place)
