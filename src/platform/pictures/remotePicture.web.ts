/*
 * Fetches a picture with its token and shows it from an object URL; without a token the image
 * loads the address itself. The effect owns both the request and the URL, and its cleanup ends
 * both.
 */
import { useEffect, useState } from 'react'
import { fetchPicture, releaseAddress } from './pictureAddress.web'
import type { RemotePicture } from './remotePicture'

const WAITING: RemotePicture = { source: null, hasFailed: false }

export function useRemotePicture(url: string, token: string | null): RemotePicture {
  const [picture, setPicture] = useState(WAITING)
  useEffect(() => {
    if (!token) return
    const abort = new AbortController()
    let uri: string | null = null
    fetchPicture(url, token, abort.signal)
      .then((answer) => answer.blob())
      .then(
        (picture) => {
          // An address made after the cleanup would never be released.
          if (abort.signal.aborted) return
          uri = URL.createObjectURL(picture)
          setPicture({ source: { uri }, hasFailed: false })
        },
        () => !abort.signal.aborted && setPicture({ source: null, hasFailed: true }),
      )
    return () => {
      abort.abort()
      releaseAddress(uri)
      // The old address is about to be revoked, so it mustn't be shown while the next picture
      // loads.
      setPicture(WAITING)
    }
  }, [url, token])
  return token ? picture : { source: { uri: url }, hasFailed: false }
}
