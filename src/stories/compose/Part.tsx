import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { formStyles } from '@/ui/formKit'

interface PartProps {
  title: string
  /** At the right of the title. */
  note?: string
  children: ReactNode
}

/** One thing that the user decides about the story. */
export const Part = ({ title, note, children }: PartProps) => (
  <View style={styles.part}>
    <View style={styles.head}>
      <Text style={formStyles.label}>{title}</Text>
      {note ? <Text style={formStyles.muted}>{note}</Text> : null}
    </View>
    {children}
  </View>
)

const styles = StyleSheet.create({
  part: { gap: 8 },
  head: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: 8 },
})
