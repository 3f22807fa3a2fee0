/*
 * Stores pictures in IndexedDB as blobs under their path and shows them by object URLs. Download
 * and copy both end in one `put`, which replaces what stood at that path; reading and copying
 * reject when nothing is stored there. The hook makes a URL for the path it shows and revokes it
 * once the path changes or the component goes.
 */
import { useEffect, useState } from 'react'
import { transact } from './files.web'

// In the browser the pictures are blobs among the texts of the document folder.

export async function downloadPicture(url: string, path: string, timeoutMs: number): Promise<number> {
  const answer = await fetch(url, { signal: AbortSignal.timeout(timeoutMs) })
  if (answer.ok) await write(path, await answer.blob())
  return answer.status
}

const write = (path: string, picture: Blob) => transact('readwrite', (store) => store.put(picture, path))

async function read(path: string): Promise<Blob> {
  const picture = await transact<Blob | undefined>('readonly', (store) => store.get(path))
  if (!picture) throw new Error(`No such picture: ${path}`)
  return picture
}

export async function copyPicture(from: string, to: string): Promise<void> {
  await write(to, await read(from))
}

export const readPictureText = async (path: string): Promise<string> => (await read(path)).text()

export async function deletePictures(folder: string): Promise<void> {
  // The slash keeps neighbours out: `a/1` takes `a/1/x.png` and leaves `a/10/x.png`.
  await transact('readwrite', (store) => store.delete(IDBKeyRange.bound(`${folder}/`, `${folder}/\uffff`)))
}

/** An image fails on it at once and says so. */
const NO_PICTURE = 'data:,'

export function usePictureUri(path: string | null): string | null {
  const [shown, setShown] = useState<{ path: string; uri: string } | null>(null)
  useEffect(() => {
    if (!path) return
    let uri: string | null = null
    let isWanted = true
    read(path).then(
      (picture) => {
        // A read that ends after the clean-up must not make a URL, since nothing would revoke it.
        if (!isWanted) return
        uri = URL.createObjectURL(picture)
        setShown({ path, uri })
      },
      () => isWanted && setShown({ path, uri: NO_PICTURE }),
    )
    return () => {
      isWanted = false
      if (uri) URL.revokeObjectURL(uri)
    }
  }, [path])
  // Right after a change of path `shown` still holds the former picture, whose URL is being
  // revoked.
  return shown?.path === path ? shown.uri : null
}
