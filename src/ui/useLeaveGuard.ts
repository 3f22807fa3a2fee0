import { useIsFocused, usePathname } from 'expo-router'
import { useNavigation, usePreventRemove } from 'expo-router/react-navigation'
import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import { holdBrowserBack } from '@/platform/screen/backKey'

/**
 * Holds every way out of a page, the back key included. `ask` puts the question, and gets what goes on with the way out.
 * Gives the way to leave without a question.
 */
export function useLeaveGuard(isHeld: boolean, ask: (leave: () => void) => void): (go: () => void) => void {
  const navigation = useNavigation()
  const [exit, setExit] = useState<(() => void) | null>(null)
  const leave = useCallback((go: () => void) => setExit(() => go), [])
  const isClosed = isHeld && exit === null
  usePreventRemove(isClosed, ({ data }) => ask(() => leave(() => navigation.dispatch(data.action))))

  const isInFront = useIsFocused()
  const path = usePathname()
  const askFirst = useEffectEvent((go: () => void) => ask(() => leave(go)))
  useEffect(
    () => (isClosed && isInFront ? holdBrowserBack(path, (go) => askFirst(go)) : undefined),
    [isClosed, isInFront, path],
  )
  // In an effect: only after this drawing the page is free to go.
  useEffect(() => exit?.(), [exit])
  return leave
}
