import { StyleSheet, Text } from 'react-native'
import { palette } from './theme'

/** Why something didn't work; nothing while all is well. */
export const ErrorText = ({ text }: { text: string | null }) =>
  text ? (
    <Text role="alert" style={styles.error}>
      {text}
    </Text>
  ) : null

const styles = StyleSheet.create({
  error: { fontSize: 13, lineHeight: 19, color: palette.danger },
})
