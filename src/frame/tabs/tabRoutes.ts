import type { GlyphName } from '@/ui/Glyph'

interface VisibleTab {
  name: string
  title: string
  focusedGlyph: GlyphName
  glyph: GlyphName
  /** Discover can always be browsed; the others hold personal things. */
  needsConsent: boolean
}

export const VISIBLE_TABS: VisibleTab[] = [
  { name: 'discover', title: '发现', focusedGlyph: 'compass', glyph: 'compass-outline', needsConsent: false },
  { name: 'trips', title: '行程', focusedGlyph: 'map', glyph: 'map-outline', needsConsent: true },
  { name: 'messages', title: '消息', focusedGlyph: 'chatbubbles', glyph: 'chatbubbles-outline', needsConsent: true },
  { name: 'profile', title: '我的', focusedGlyph: 'person-circle', glyph: 'person-circle-outline', needsConsent: true },
]

/** Reachable by their route, without a tab. */
export const HIDDEN_TABS = ['capture', 'events', 'explore', 'home', 'journeys', 'results']
