import { useEffect, useState } from 'react'
import { releaseAddress } from './pictureAddress.web'
import type { RemotePicture } from './remotePicture'

export type { RemotePicture } from './remotePicture'

const WAITING: RemotePicture = { source: null, hasFailed: false }

async function fetchPicture(url: string, token: string, signal: AbortSignal): Promise<string> {
  const answer = await fetch(url, { headers: { authorization: `Bearer ${token}` }, signal })
  if (!answer.ok) throw new Error(`${answer.status}: ${url}`)
  return URL.createObjectURL(await answer.blob())
}

/** A browser's images can't send a token, so that the bytes are fetched first. */
export function useRemotePicture(url: string, token: string | null): RemotePicture {
  const [picture, setPicture] = useState(WAITING)
  useEffect(() => {
    if (!token) return
    const abort = new AbortController()
    let uri: string | null = null
    fetchPicture(url, token, abort.signal).then(
      (address) => {
        uri = address
        if (abort.signal.aborted) URL.revokeObjectURL(address)
        else setPicture({ source: { uri }, hasFailed: false })
      },
      () => !abort.signal.aborted && setPicture({ source: null, hasFailed: true }),
    )
    return () => {
      abort.abort()
      releaseAddress(uri)
      setPicture(WAITING)
    }
  }, [url, token])
  return token ? picture : { source: { uri: url }, hasFailed: false }
}
