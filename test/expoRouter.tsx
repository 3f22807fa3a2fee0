import { useEffect } from 'react'
import { vi } from 'vitest'

// The router as screens see it: where they are, and what they asked for.

export const router = {
  push: vi.fn(),
  replace: vi.fn(),
  dismissTo: vi.fn(),
  back: vi.fn(),
  canGoBack: vi.fn(() => true),
  canDismiss: vi.fn(() => false),
}

export const location = { pathname: '/', params: {} as Record<string, string> }

export const useRouter = () => router
export const usePathname = () => location.pathname
export const useLocalSearchParams = () => location.params
/** The page under test is in front, unless `navigation` says otherwise. */
export const useIsFocused = () => navigation.isFocused()

const comesBack = new Set<() => void>()
export const useFocusEffect = (effect: () => undefined | (() => void)) =>
  useEffect(() => {
    let leave = effect()
    const again = () => {
      leave?.()
      leave = effect()
    }
    comesBack.add(again)
    return () => {
      comesBack.delete(again)
      leave?.()
    }
  }, [effect])
/** From a page that was opened on top of it. */
export const comeBack = () => {
  for (const again of comesBack) again()
}

export const Redirect = ({ href }: { href: string }) => <a href={href}>{href}</a>

type Held = (way: { data: { action: () => void } }) => void

/** Nobody leaves by a way that a page holds; see `pressBack`. */
let held: Held | null = null
export const navigation = {
  dispatch: (action: () => void) => action(),
  getState: () => undefined,
  isFocused: vi.fn(() => true),
}
export const useNavigation = () => navigation
export const usePreventRemove = (isHeld: boolean, onHeld: Held) =>
  useEffect(() => {
    held = isHeld ? onHeld : null
    return () => {
      held = null
    }
  })
/** The phone's back key. */
export const pressBack = () => (held ? held({ data: { action: router.back } }) : router.back())
