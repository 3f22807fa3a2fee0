/*
 * Shows a remote picture, with the user's token where the record asks for it and the server is the
 * app's own. The outer component settles the token first and draws nothing until it is there; the
 * inner one then loads the picture and falls back to `missing`.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { Image, StyleSheet } from 'react-native'
import { useRemotePicture } from '@/platform/pictures/remotePicture'
import { latestToken } from '@/server/apiRequest'
import { isOwnServer } from '@/server/appConfig'

interface ServerPictureProps {
  url: string
  requiresAuth: boolean
  accessToken: string
  /** In place of a picture that doesn't load. */
  missing?: ReactNode
}

/** Fills the box around it. The user's token goes to the app's own servers alone, whatever a record asks for. */
export function ServerPicture({ url, requiresAuth, accessToken, missing = null }: ServerPictureProps) {
  const wantsToken = requiresAuth && isOwnServer(url)
  const [token, setToken] = useState<string | null>(null)
  useEffect(() => {
    let isShown = true
    // The answer may come after the effect was cleaned up, and is then ignored.
    if (wantsToken) void latestToken(accessToken).then((latest) => isShown && setToken(latest))
    return () => {
      isShown = false
    }
  }, [wantsToken, accessToken])
  // Waiting avoids a first request without the token. The key gives each address a fresh
  // `Picture`, so one broken picture doesn't mark the next as broken.
  return wantsToken && token === null ? null : (
    <Picture key={url} url={url} token={wantsToken ? token : null} missing={missing} />
  )
}

function Picture({ url, token, missing }: { url: string; token: string | null; missing: ReactNode }) {
  const { source, hasFailed } = useRemotePicture(url, token)
  const [isBroken, setBroken] = useState(false)
  // Two failures count: the source couldn't be had, or the image couldn't be drawn from it.
  if (hasFailed || isBroken) return missing
  return source ? (
    <Image source={source} resizeMode="cover" style={styles.picture} onError={() => setBroken(true)} />
  ) : null
}

const styles = StyleSheet.create({ picture: { width: '100%', height: '100%' } })
