import { StyleSheet, View } from 'react-native'
import { useSessionHasEnded } from '@/session/signedInUser'
import { ErrorText } from '../ErrorText'
import { SignInAgainButton } from '../screen/SignInAgainButton'

/** Why a form wasn't sent. Where only signing in again helps, the way there; what was typed is there afterwards. */
export function FormError({ text }: { text: string | null }) {
  const hasSessionEnded = useSessionHasEnded()
  if (!text || !hasSessionEnded) return <ErrorText text={text} />
  return (
    <View style={styles.row}>
      <View style={styles.text}>
        <ErrorText text={text} />
      </View>
      <SignInAgainButton size="compact" />
    </View>
  )
}

const styles = StyleSheet.create({
  // Side by side, so that a lying phone still shows the form above.
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  text: { flexGrow: 1, flexShrink: 1, flexBasis: 130 },
})
