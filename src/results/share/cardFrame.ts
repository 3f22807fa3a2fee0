import type { ViewStyle } from 'react-native'
import { palette } from '@/ui/theme'

/** Round a picture to share, so that it is told from the page in whatever colours it comes. */
export const cardFrame: ViewStyle = {
  padding: 1,
  overflow: 'hidden',
  borderRadius: 18,
  borderWidth: 1,
  borderColor: palette.border,
  backgroundColor: palette.surfaceDeep,
}
