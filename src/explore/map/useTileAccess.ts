import { useEffect, useMemo, useRef, useState } from 'react'
import { onNetworkReturn } from '@/platform/network'
import { latestToken } from '@/server/apiRequest'

/** How tiles that aren't on the phone are asked for. */
export interface TileAccess {
  token: string | null
  /** Grows when what has failed is to be tried again. */
  attempt: number
  onSettled: (isThere: boolean) => void
}

const FIRST_WAIT_MS = 4000
const LONGEST_WAIT_MS = 60_000

/**
 * Tiles that failed are asked for again: when the network returns, and after waits that grow. Each try takes the user's
 * latest token, since a map stays open for longer than a token lasts.
 */
export function useTileAccess(accessToken: string | null): TileAccess {
  const [current, setCurrent] = useState({ held: accessToken, token: accessToken, attempt: 0 })
  const onSettled = useRef((_isThere: boolean) => {})

  useEffect(() => {
    let isOpen = true
    let wait = FIRST_WAIT_MS
    let timer: ReturnType<typeof setTimeout> | undefined

    async function tryAgain() {
      clearTimeout(timer)
      timer = undefined
      const token = accessToken && (await latestToken(accessToken))
      if (isOpen) setCurrent(({ attempt }) => ({ held: accessToken, token, attempt: attempt + 1 }))
    }

    onSettled.current = (isThere) => {
      if (isThere) {
        wait = FIRST_WAIT_MS
        return
      }
      if (timer !== undefined || !isOpen) return
      timer = setTimeout(tryAgain, wait)
      wait = Math.min(2 * wait, LONGEST_WAIT_MS)
    }
    void tryAgain()
    const stopListening = onNetworkReturn(tryAgain)
    return () => {
      isOpen = false
      clearTimeout(timer)
      stopListening()
    }
  }, [accessToken])

  const { token, attempt } = current
  return useMemo(() => ({ token, attempt, onSettled: (isThere) => onSettled.current(isThere) }), [token, attempt])
}
