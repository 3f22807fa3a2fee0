import { router } from 'expo-router'
import { useNavigation } from 'expo-router/react-navigation'
import { openTab, tabHref } from './openTab'

/** The tabs lie beneath the page of a link that started the app, and nobody has been there. */
let wereTabsShown = false

/** For the frame of the tabs, each time that they come to the front. */
export const noteTabs = (): void => {
  wereTabsShown = true
}

/** Back to the screen beneath. A screen that was opened first leads to this tab instead. */
export function useGoBack(home: 'profile' | 'trips' | 'discover' | 'messages' = 'profile'): () => void {
  const navigation = useNavigation()
  return () => {
    if (!router.canGoBack()) router.replace(tabHref(home))
    else if (!wereTabsShown && navigation.getState()?.index === 1) openTab(home)
    else router.back()
  }
}
