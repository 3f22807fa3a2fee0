/*
 * Turns a stored file into a download by clicking a link that is never put on the page.
 */
import { readBlob } from '../storage/byteFiles.web'
import type { FilePlace } from '../storage/filePlace'

const LONG_ENOUGH_MS = 60_000

export const fileName = (place: FilePlace): string => place.slice(place.lastIndexOf('/') + 1)

/** Saves a file where the browser keeps its downloads. */
export async function offerDownload(place: FilePlace, name = fileName(place)): Promise<void> {
  const address = URL.createObjectURL(await readBlob(place))
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
  // The browser may still be reading when the click returns, so the address stays valid for a
  // minute.
  setTimeout(() => URL.revokeObjectURL(address), LONG_ENOUGH_MS)
}
