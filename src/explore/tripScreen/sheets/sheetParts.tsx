import { StyleSheet, Text } from 'react-native'
import { useCarStyles } from '@/ui/screen/inCar'
import { palette } from '@/ui/screenKit'

// What the sheets of a trip have in common.

export const SheetTitle = ({ text }: { text: string }) => (
  <Text role="heading" style={useCarStyles(STYLES).title}>
    {text}
  </Text>
)

export const SheetNote = ({ text }: { text: string }) => <Text style={useCarStyles(STYLES).note}>{text}</Text>

const STYLES = StyleSheet.create({
  title: { fontSize: 19, lineHeight: 26, fontWeight: '800', color: palette.text },
  note: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
