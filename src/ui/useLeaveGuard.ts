import { useNavigation, usePreventRemove } from 'expo-router/react-navigation'
import { useCallback, useEffect, useState } from 'react'

/**
 * Holds every way out of a page, the back key included. `ask` puts the question, and gets what goes on with the way out.
 * Gives the way to leave without a question.
 */
export function useLeaveGuard(isHeld: boolean, ask: (leave: () => void) => void): (go: () => void) => void {
  const navigation = useNavigation()
  const [exit, setExit] = useState<(() => void) | null>(null)
  const leave = useCallback((go: () => void) => setExit(() => go), [])
  usePreventRemove(isHeld && exit === null, ({ data }) => ask(() => leave(() => navigation.dispatch(data.action))))
  // Not before the page is let go.
  useEffect(() => exit?.(), [exit])
  return leave
}
