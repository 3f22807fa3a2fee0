import { useMemo } from 'react'
import type { ImageURISource } from 'react-native'

export interface RemotePicture {
  /** For an image; null until it is there. */
  source: ImageURISource | null
  hasFailed: boolean
}

/** A server's picture, asked for with a token where it wants one. */
export const useRemotePicture = (url: string, token: string | null): RemotePicture =>
  useMemo(
    () => ({
      source: { uri: url, headers: token ? { authorization: `Bearer ${token}` } : undefined },
      hasFailed: false,
    }),
    [url, token],
  )
