import { useRef } from 'react'
import { type LayoutChangeEvent, ScrollView, StyleSheet } from 'react-native'
import { Chip } from '@/ui/formKit'

interface Option {
  key: string
  label: string
  hint?: string
  disabled?: boolean
}

/** How much of the option before the chosen one stays in sight, as a sign that there are more. */
const PEEK = 56

interface OptionRowProps {
  options: Option[]
  chosen: string
  onChoose: (key: string) => void
}

/** Options side by side, of which one is chosen. The row scrolls when there are many. */
export function OptionRow({ options, chosen, onChoose }: OptionRowProps) {
  const row = useRef<ScrollView>(null)
  // The row begins at the chosen option, which may stand far behind others that can't be chosen.
  const isShown = useRef(false)
  const show = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    if (!isShown.current) row.current?.scrollTo({ x: Math.max(0, layout.x - PEEK), animated: false })
    isShown.current = true
  }
  return (
    <ScrollView
      ref={row}
      horizontal
      showsHorizontalScrollIndicator={false}
      role="radiogroup"
      contentContainerStyle={styles.row}
    >
      {options.map(({ key, ...option }) => (
        <Chip
          key={key}
          {...option}
          isRadio
          isChosen={key === chosen}
          onPress={() => onChoose(key)}
          onLayout={key === chosen ? show : undefined}
        />
      ))}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  row: { gap: 8 },
})
