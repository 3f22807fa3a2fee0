import { useRef } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { palette } from '@/ui/theme'

/** After this part of its length a piece counts as seen. */
const WATCHED_FRACTION = 0.9

const PLAYBACK_RATES = [1, 1.25, 1.5, 2]

/** Tells once that the piece was watched, by its position or by its end. */
export function useWatched(onWatched: () => void) {
  const isTold = useRef(false)
  const tell = () => {
    if (isTold.current) return
    isTold.current = true
    onWatched()
  }
  return {
    ended: tell,
    reached(positionS: number, durationS: number) {
      if (durationS > 0 && positionS / durationS >= WATCHED_FRACTION) tell()
    },
  }
}

export const RateChips = ({ rate, onChange }: { rate: number; onChange: (rate: number) => void }) => (
  <View role="radiogroup" aria-label="播放速度" style={styles.chips}>
    {PLAYBACK_RATES.map((one) => (
      <Pressable
        key={one}
        role="radio"
        aria-label={`${one} 倍速`}
        aria-checked={one === rate}
        onPress={() => onChange(one)}
        style={[styles.chip, one === rate && styles.chosen]}
      >
        <Text style={[styles.label, one === rate && styles.chosenLabel]}>{`${one}×`}</Text>
      </Pressable>
    ))}
  </View>
)

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', gap: 8 },
  chip: {
    minWidth: 56,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    borderWidth: 1,
    borderColor: palette.border,
  },
  chosen: { borderColor: palette.accent, backgroundColor: palette.accentSoft },
  label: { fontSize: 13.5, fontWeight: '600', color: palette.textSoft },
  chosenLabel: { fontWeight: '800', color: palette.accentText },
})
