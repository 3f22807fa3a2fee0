/*
 * Shows a message beside a key that calls "onUndo". It has no state and no timer, so its parent
 * decides when it appears and when it goes, also after the key was pressed.
 */
import { StyleSheet, Text, View } from 'react-native'
import { InstrumentKey } from '../../InstrumentKey'
import { INSTRUMENT_PALETTE } from '../../instrumentPalette'

/** Says what a double tap has done, and takes it back. */
export const UndoToast = ({ message, onUndo }: { message: string; onUndo: () => void }) => (
  <View style={styles.toast} accessibilityLiveRegion="polite">
    <Text style={styles.message}>{message}</Text>
    <InstrumentKey style={styles.undo} onPress={onUndo}>
      <Text style={styles.label}>撤销</Text>
    </InstrumentKey>
  </View>
)

/**
 * The message takes the free width and wraps, while the key keeps at least 96 by 58 to press on.
 */
const styles = StyleSheet.create({
  toast: {
    minHeight: 58,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingLeft: 14,
    backgroundColor: INSTRUMENT_PALETTE.text,
  },
  message: {
    flex: 1,
    color: '#FFFFFF',
    fontSize: 15,
    lineHeight: 21,
    fontWeight: '700',
    fontVariant: ['tabular-nums'],
  },
  undo: {
    minWidth: 96,
    minHeight: 58,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: INSTRUMENT_PALETTE.accent,
  },
  label: { color: '#FFFFFF', fontSize: 16, fontWeight: '800' },
})
