import { type Href, router } from 'expo-router'

export type Tab = 'discover' | 'trips' | 'messages' | 'profile' | 'events' | 'journeys' | 'capture'

export const tabHref = (name: Tab) => `/(tabs)/${name}` as string as Href

/**
 * Leads to a tab from anywhere. A screen above the tabs makes way for it: pushed on top, the tab would come with a
 * second frame of tabs, and everything would start twice.
 */
export const openTab = (name: Tab): void =>
  router.canDismiss() ? router.dismissTo(tabHref(name)) : router.push(tabHref(name))
