import { StyleSheet, Text, View } from 'react-native'
import { useCarStyles } from '@/ui/screen/inCar'
import { palette } from '@/ui/screenKit'
import { scopeOf } from '../../journey/journeyCounts'
import { useExploreTripStore } from '../../tripStore'

// What the sheets of a trip have in common.

/** Gives the words for what is uploaded later. Of a trip of which nothing is, nobody waits for anything. */
export function useFate() {
  const isPrivate = useExploreTripStore(({ journey }) => scopeOf(journey) === 'none')
  return (uploaded: string) => (isPrivate ? '只记在这台手机上' : uploaded)
}

export const SheetTitle = ({ text }: { text: string }) => (
  <Text role="heading" style={useCarStyles(STYLES).title}>
    {text}
  </Text>
)

export const SheetNote = ({ text }: { text: string }) => <Text style={useCarStyles(STYLES).note}>{text}</Text>

export function Fact({ label, value }: { label: string; value: string }) {
  const styles = useCarStyles(STYLES)
  return (
    <View style={styles.fact}>
      <Text style={styles.factLabel}>{label}</Text>
      <Text style={styles.factValue}>{value}</Text>
    </View>
  )
}

const STYLES = StyleSheet.create({
  title: { fontSize: 19, lineHeight: 26, fontWeight: '800', color: palette.text },
  fact: { flexDirection: 'row', gap: 12 },
  // Three characters, also in large type.
  factLabel: { width: 54, fontSize: 13.5, lineHeight: 20, color: palette.textMuted },
  factValue: { flex: 1, fontSize: 14, lineHeight: 20, color: palette.text },
  note: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
