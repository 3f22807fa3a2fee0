/*
 * Draws small rounded status labels. The GPS one reads the shared location from the tools store
 * and judges its age against the `now` it is given, so its caller has to redraw it with a new time
 * for it to fall back to waiting.
 */
import { StyleSheet, Text, View } from 'react-native'
import { TONES, type ToolTone, tp } from '../toolKit'
import { isToolFixFresh } from '../toolLocation'
import { useToolsStore } from '../toolsStore'

export const Pill = ({ text, tone }: { text: string; tone?: ToolTone }) => (
  <View style={[styles.pill, tone && { backgroundColor: TONES[tone].soft, borderColor: TONES[tone].line }]}>
    <Text style={[styles.text, tone && { color: TONES[tone].text }]}>{text}</Text>
  </View>
)

/** Whether positions come, and how exact they are. */
export function GpsPill({ now }: { now: number }) {
  const location = useToolsStore((state) => state.location)
  if (!isToolFixFresh(location, now)) return <Pill text="等待 GPS…" />
  const { accuracyM } = location
  // A fix of unknown accuracy is still a fix: null gives plain `GPS`, while 4.66 gives `GPS 4.7
  // m`.
  return <Pill tone="ok" text={accuracyM === null ? 'GPS' : `GPS ${accuracyM.toFixed(1)} m`} />
}

const styles = StyleSheet.create({
  pill: {
    minHeight: 32,
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: tp.border,
    backgroundColor: tp.surface,
  },
  text: { fontSize: 14, lineHeight: 20, fontWeight: '700', fontVariant: ['tabular-nums'], color: tp.textSoft },
})
