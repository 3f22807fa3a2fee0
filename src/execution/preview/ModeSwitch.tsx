/*
 * Two tabs that choose how the roadbook is shown. The choice itself lives in the parent: a press
 * only reports the value through onChange, and the highlight moves once the parent passes the new
 * mode back.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { INSTRUMENT_PALETTE } from '../instrumentPalette'

/** `graphic`: boxes as they are driven by. `data`: cards with what an organiser checks. */
export type RoadbookLook = 'graphic' | 'data'

/**
 * The order here is the order on the screen. A further look needs its value in RoadbookLook first.
 */
const LOOKS: { value: RoadbookLook; label: string; icon: GlyphName }[] = [
  { value: 'graphic', label: '路书', icon: 'map-outline' },
  { value: 'data', label: '数据', icon: 'list-outline' },
]

export const ModeSwitch = ({ mode, onChange }: { mode: RoadbookLook; onChange: (mode: RoadbookLook) => void }) => (
  <View role="tablist" style={styles.row}>
    {LOOKS.map(({ value, label, icon }) => {
      // Shared by icon and label. The chosen tab is filled with the palette's text colour, so its
      // own text has to turn white to stay readable.
      const color = value === mode ? '#FFFFFF' : INSTRUMENT_PALETTE.text
      return (
        <Pressable
          key={value}
          role="tab"
          aria-selected={value === mode}
          style={[styles.look, value === mode && styles.chosen]}
          onPress={() => onChange(value)}
        >
          <Glyph name={icon} size={15} color={color} />
          <Text style={[styles.label, { color }]}>{label}</Text>
        </Pressable>
      )
    })}
  </View>
)

const styles = StyleSheet.create({
  row: { flexDirection: 'row', padding: 2, borderRadius: 12, backgroundColor: '#E3E8ED' },
  look: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 10,
    borderRadius: 10,
  },
  chosen: { backgroundColor: INSTRUMENT_PALETTE.text },
  label: { fontSize: 13, lineHeight: 18, fontWeight: '700' },
})
