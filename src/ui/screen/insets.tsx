import { createContext, type ReactNode, useContext } from 'react'
import { type EdgeInsets, SafeAreaInsetsContext } from 'react-native-safe-area-context'

const NONE: EdgeInsets = { top: 0, right: 0, bottom: 0, left: 0 }

/** What the system's bars cover of the screen; nothing where nobody measures it. */
export const useInsets = (): EdgeInsets => useContext(SafeAreaInsetsContext) ?? NONE

const TabBarBelow = createContext(false)

/** Around the pages of a tab: the tab bar keeps the system's lower bar away from them. */
export const AboveTabBar = ({ children }: { children: ReactNode }) => (
  <TabBarBelow.Provider value={true}>{children}</TabBarBelow.Provider>
)

/** What the system's bars cover of a page. */
export function usePageInsets(): EdgeInsets {
  const insets = useInsets()
  return useContext(TabBarBelow) ? { ...insets, bottom: 0 } : insets
}
