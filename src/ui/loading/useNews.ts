import { useFocusEffect } from 'expo-router'
import { useCallback, useEffect, useEffectEvent, useState } from 'react'

/** What each answer brings as new, by its ids. It stays so until the page is left, although the server takes it for seen. */
export function useNews<T>(answer: T, newIn: (answer: T) => readonly string[]): readonly string[] {
  const [news, setNews] = useState<readonly string[]>([])
  const look = useEffectEvent(() => newIn(answer))
  // biome-ignore lint/correctness/useExhaustiveDependencies: each answer is looked at once.
  useEffect(() => {
    const found = look()
    setNews((held) => [...held, ...found])
  }, [answer])
  useFocusEffect(useCallback(() => () => setNews([]), []))
  return news
}
