import { File } from 'expo-file-system'
import * as FileSystem from 'expo-file-system/legacy'
import { HEAD_BYTES, isPicture } from '../pictures/pictureKind'
import { addressOf, cachePlace, type FilePlace } from './filePlace'

export { cachePlace, type FilePlace } from './filePlace'

// Files of any kind: photos, map packs, exports. `deleteFile` and `listFiles` of files.ts work on them too. A file is
// at its place whole or not at all, also after a kill: it is made in the cache and then moved.

export interface DownloadWishes {
  timeoutMs: number
  headers?: Record<string, string>
  onProgress?: (receivedBytes: number, totalBytes: number | null) => void
  /** Anything else that comes counts as a failure. */
  pictureOnly?: boolean
}

let arrivals = 0

/** Makes a file in the cache and puts it in its place, unless `make` says no. */
async function arrive(place: FilePlace, make: (arriving: string) => Promise<boolean>): Promise<void> {
  arrivals += 1
  const arriving = cachePlace(`arriving-${arrivals}`)
  try {
    if (await make(arriving)) await keepFile(arriving, place)
  } finally {
    await FileSystem.deleteAsync(arriving, { idempotent: true }).catch(() => {})
  }
}

/**
 * Gives the status of the server's answer; the file is stored when that is a success. Rejects when no whole file
 * arrived or could be written.
 */
export async function downloadFile(url: string, to: FilePlace, wishes: DownloadWishes): Promise<number> {
  const { timeoutMs, headers, onProgress, pictureOnly } = wishes
  let status = 0
  await arrive(to, async (arriving) => {
    // The package's plain download can't be cancelled, and never ends when the connection breaks within the file.
    const download = FileSystem.createDownloadResumable(url, arriving, { headers }, (progress) => {
      const { totalBytesWritten: received, totalBytesExpectedToWrite: total } = progress
      onProgress?.(received, total > 0 ? total : null)
    })
    // Unlike `cancelAsync` it also lets go of what the phone's side holds for each download.
    const stop = () => void download.pauseAsync().catch(() => {})
    const timer = setTimeout(stop, timeoutMs)
    try {
      const answer = await download.downloadAsync()
      if (!answer) throw new Error(`No answer within ${timeoutMs} ms: ${url}`)
      status = answer.status
    } finally {
      clearTimeout(timer)
      // Takes off the package's listener too; each one left would hear of every later download.
      stop()
    }
    const isSuccess = status >= 200 && status <= 299
    if (isSuccess && pictureOnly && !isPicture(await headOf(arriving))) throw new Error(`Not a picture: ${url}`)
    return isSuccess
  })
  return status
}

async function headOf(address: string): Promise<string> {
  const { exists, size } = await sizeOf(address)
  if (!exists || size === 0) return ''
  const options = { encoding: FileSystem.EncodingType.Base64, position: 0, length: HEAD_BYTES }
  return atob(await FileSystem.readAsStringAsync(address, options))
}

/** Takes a file over to its place, which may be in a new folder, in one step; it replaces the one that was there. */
export async function keepFile(from: FilePlace, to: FilePlace): Promise<void> {
  const target = addressOf(to)
  const source = addressOf(from)
  // A file that another app offers can only be copied.
  if (source.startsWith('content:')) return copyFile(from, to)
  await FileSystem.makeDirectoryAsync(target.slice(0, target.lastIndexOf('/')), { intermediates: true })
  await FileSystem.moveAsync({ from: source, to: target })
}

export const copyFile = (from: FilePlace, to: FilePlace): Promise<void> =>
  arrive(to, async (arriving) => {
    await FileSystem.copyAsync({ from: addressOf(from), to: arriving })
    return true
  })

const sizeOf = async (address: string) => {
  const info = await FileSystem.getInfoAsync(address)
  return { exists: info.exists, size: info.exists ? info.size : 0 }
}

/** The size in bytes, of a folder with everything in it; null when there is nothing. */
export async function fileSize(place: FilePlace): Promise<number | null> {
  const { exists, size } = await sizeOf(addressOf(place))
  return exists ? size : null
}

/** How much room the phone has left; null when it doesn't tell. */
export const freeBytes = (): Promise<number | null> => FileSystem.getFreeDiskStorageAsync().catch(() => null)

/** Adds a file to a request's form. Rejects when it can't be read, which sending would take for a missing network. */
export async function appendFile(
  form: FormData,
  field: string,
  place: FilePlace,
  { name, type }: { name: string; type: string },
): Promise<void> {
  const bytes = await new File(addressOf(place)).bytes()
  // The system's own kind of file part ({ uri }) is refused by the request function that Expo puts in place.
  const part = { name, type, bytes: async () => bytes }
  form.append(field, part as unknown as Blob)
}
