import { StyleSheet, Text } from 'react-native'
import { palette } from '@/ui/screenKit'

/** Beside the name of a point that the route isn't complete without. */
export const RequiredTag = () => <Text style={styles.tag}>必打卡</Text>

const styles = StyleSheet.create({
  tag: {
    flexShrink: 0,
    paddingHorizontal: 6,
    borderRadius: 6,
    overflow: 'hidden',
    backgroundColor: palette.accent,
    fontSize: 11,
    lineHeight: 17,
    fontWeight: '700',
    color: palette.onAccent,
  },
})
