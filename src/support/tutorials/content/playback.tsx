import { useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { Chip } from '@/ui/formKit'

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
      <Chip
        key={one}
        isRadio
        label={`${one}×`}
        aria-label={`${one} 倍速`}
        isChosen={one === rate}
        onPress={() => onChange(one)}
      />
    ))}
  </View>
)

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
})
