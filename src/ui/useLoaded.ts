import { useEffect, useEffectEvent, useState } from 'react'
import { errorText } from '@/server/apiRequest'

/**
 * What a page loads for its user, anew with each token. The last answer stays until the next one; an answer that comes
 * when the page or the token has changed is dropped.
 */
export function useLoaded<T>(
  accessToken: string | null,
  load: (accessToken: string) => Promise<T>,
  fallback: string,
): { data: T | null; error: string | null } {
  const [data, setData] = useState<T | null>(null)
  const [error, setError] = useState<string | null>(null)
  const start = useEffectEvent(load)

  useEffect(() => {
    if (!accessToken) return
    let current = true
    setError(null)
    start(accessToken).then(
      (loaded) => current && setData(() => loaded),
      (failure) => current && setError(errorText(failure, fallback)),
    )
    return () => {
      current = false
    }
  }, [accessToken, fallback])

  return { data, error }
}
