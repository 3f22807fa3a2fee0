import { StyleSheet } from 'react-native'
import { isDarkTheme, palette } from '../theme'

/** Races among other activities. The light blue can't be read on a light page. */
export const RACE_BLUE = isDarkTheme ? '#60A5FA' : '#2563C9'

/** The space at both sides of a detail page; its hero picture reaches beyond it. */
export const PAGE_SIDE = 18

export const detailStyles = StyleSheet.create({
  root: { flex: 1, backgroundColor: palette.bg },
  /** The end stays clear of the action bar. */
  body: { paddingHorizontal: PAGE_SIDE, paddingBottom: 160 },
  paragraph: { fontSize: 14.5, lineHeight: 24, color: palette.textSoft },
  muted: { fontSize: 13, color: palette.textMuted },
  error: { margin: 18, fontSize: 14, color: palette.dangerText },
})
