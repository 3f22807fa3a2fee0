/*
 * Reads a stored picture as text, or lends it to an image under an object URL that lasts as long
 * as the hook shows that place.
 */
import { useEffect, useState } from 'react'
import { readBlob } from '../storage/byteFiles.web'
import type { FilePlace } from '../storage/filePlace'
import { releaseAddress } from './pictureAddress.web'

export const readPictureText = async (place: FilePlace): Promise<string> => (await readBlob(place)).text()

/** An image fails on it at once and says so. */
const NO_PICTURE = 'data:,'

export function usePictureUri(path: FilePlace | null): string | null {
  const [shown, setShown] = useState<{ path: string; uri: string } | null>(null)
  useEffect(() => {
    if (!path) return
    let uri: string | null = null
    let isWanted = true
    readBlob(path).then(
      (picture) => {
        // The cleanup has already run and found no address to release; one made now would stay in
        // memory.
        if (!isWanted) return
        uri = URL.createObjectURL(picture)
        setShown({ path, uri })
      },
      () => isWanted && setShown({ path, uri: NO_PICTURE }),
    )
    return () => {
      isWanted = false
      releaseAddress(uri)
    }
  }, [path])
  // After a change of place the state still holds the former picture, so null is given until the
  // new one is read.
  return shown?.path === path ? shown.uri : null
}
