import { useFocusEffect } from 'expo-router'
import { useCallback, useRef } from 'react'

/** Each time the page comes to the front again, but not when it opens: it loads by itself then. */
export function useOnReturn(reload: () => void): void {
  const isFirst = useRef(true)
  useFocusEffect(
    useCallback(() => {
      if (!isFirst.current) reload()
      isFirst.current = false
    }, [reload]),
  )
}
