import { StyleSheet } from 'react-native'
import { palette } from '../theme'

/** For screens that compose fields of their own. */
export const formStyles = StyleSheet.create({
  muted: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
  body: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  label: { fontSize: 14, fontWeight: '700', color: palette.text },
  warn: { fontSize: 12.5, lineHeight: 18, color: palette.warningText },
  input: {
    minHeight: 46,
    paddingHorizontal: 12,
    borderRadius: 10,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.bg,
    fontSize: 16,
    color: palette.text,
    outlineColor: palette.accent,
  },
})
