import { CommonActions, useNavigation } from 'expo-router/react-navigation'
import { useEffect } from 'react'
import type { Page } from './pages'

const NONE: readonly Page[] = []

/** For the page on which something ends: the way back leads past the pages on which it was done. */
export function useEndOfFlow(isOver: boolean, pages: readonly Page[]): void {
  const navigation = useNavigation()
  const passed = isOver ? pages : NONE
  useEffect(() => {
    const names: readonly string[] = passed.map((page) => page.slice(1))
    const state = navigation.getState()
    const routes = state?.routes.filter(({ name }, index) => index === state.index || !names.includes(name))
    if (!state || !routes || routes.length === state.routes.length) return
    navigation.dispatch(CommonActions.reset({ ...state, routes, index: routes.length - 1 }))
  }, [navigation, passed])
}
