/*
 * Holds the measures and styles that the archive's cards share, so that a cover picture and the
 * card around it fit together.
 */
import { StyleSheet } from 'react-native'
import { isDarkTheme, palette } from '@/ui/theme'

/**
 * Serves as the card's padding and the cover's inset; RADIUS is shared likewise. Change them here,
 * not in one place alone.
 */
const INSET = 16
const RADIUS = 24

/** The picture that tops the card of the newest result. */
export const COVER = { height: 104, inset: INSET, radius: RADIUS, surface: palette.surface, fallbackIndex: 0 }

export const cardStyles = StyleSheet.create({
  card: {
    gap: 14,
    padding: INSET,
    borderRadius: RADIUS,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.surface,
  },
  eventName: {
    fontSize: 16,
    lineHeight: 22,
    fontWeight: '700',
    color: palette.text,
    textShadowColor: isDarkTheme ? 'rgba(0, 0, 0, 0.6)' : 'rgba(255, 255, 255, 0.85)',
    textShadowOffset: { width: 0, height: 1 },
    textShadowRadius: 4,
  },
  eyebrow: { fontSize: 12, fontWeight: '400', color: palette.textSoft },
})
