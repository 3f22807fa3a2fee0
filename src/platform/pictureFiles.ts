import * as FileSystem from 'expo-file-system/legacy'

// Downloaded pictures in the app's document folder, named by their path below it.

const address = (path: string) => `${FileSystem.documentDirectory}${path}`

/**
 * Gives the status of the server's answer; the picture is stored when that is a success. Rejects when no whole
 * picture arrived or could be written.
 */
export async function downloadPicture(url: string, path: string, timeoutMs: number): Promise<number> {
  await FileSystem.makeDirectoryAsync(address(path.slice(0, path.lastIndexOf('/'))), { intermediates: true })
  // The package's plain download can't be cancelled, and never ends when the connection breaks within the picture.
  const download = FileSystem.createDownloadResumable(url, address(path))
  const timer = setTimeout(() => download.cancelAsync().catch(() => {}), timeoutMs)
  let status = 0
  try {
    const answer = await download.downloadAsync()
    if (!answer) throw new Error(`No answer within ${timeoutMs} ms: ${url}`)
    status = answer.status
  } finally {
    clearTimeout(timer)
    // Takes off the package's listener too; each one left would hear of every later download.
    download.cancelAsync().catch(() => {})
    if (status < 200 || status > 299) await deletePictures(path).catch(() => {})
  }
  return status
}

export const copyPicture = (from: string, to: string): Promise<void> =>
  FileSystem.copyAsync({ from: address(from), to: address(to) })

/** For pictures that are texts themselves. */
export const readPictureText = (path: string): Promise<string> => FileSystem.readAsStringAsync(address(path))

/** Deletes a folder with everything in it. */
export const deletePictures = (folder: string): Promise<void> =>
  FileSystem.deleteAsync(address(folder), { idempotent: true })

/** What an image can show a stored picture by; null until it is there. */
export const usePictureUri = (path: string | null): string | null => path && address(path)
