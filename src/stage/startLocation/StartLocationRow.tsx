/*
 * Shows one line for the place where a stage starts, in one of two forms. With coordinates, from
 * the stage itself or from the roadbook, the row can be tapped and opens the StartLocationSheet,
 * which measures the distance and hands over to a navigation app. Without them it is plain text
 * that can't be pressed. The only state is whether the sheet is open.
 */
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import type { StageTask } from '@/events/stageTasks'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import { StartLocationSheet } from './StartLocationSheet'

/** Where the stage starts. Where its coordinates are known, the row leads there. */
export function StartLocationRow({ task, roadbook }: { task: StageTask; roadbook: RoadbookDocument | null }) {
  const [isOpen, setIsOpen] = useState(false)
  const { startLocation, startPlace, startNotice, stageName } = task.stage
  // The stage's own location wins over the roadbook's. The roadbook may still be null, and then
  // the result is null rather than undefined.
  const location = startLocation ?? roadbook?.stage?.startLocation ?? null
  if (!location) {
    return (
      <View style={styles.row}>
        <Glyph name="location-outline" size={18} color={palette.textMuted} />
        <Text style={styles.name}>{startPlace || '发车地点待通知'}</Text>
      </View>
    )
  }
  // Either source may be empty, so the label below has a last fallback of its own.
  const name = location.name || startPlace
  return (
    <>
      <Tappable
        aria-label={`发车地点 ${name ?? ''}`}
        accessibilityHint="查看发车地点离你多远，并打开导航"
        onPress={() => setIsOpen(true)}
        style={styles.row}
      >
        <Glyph name="location-outline" size={18} color={palette.accent} />
        <Text style={styles.name}>{name || '发车地点'}</Text>
        <Text style={styles.action}>导航</Text>
        <Glyph name="chevron-forward" size={16} color={palette.accentText} />
      </Tappable>
      <StartLocationSheet
        visible={isOpen}
        onClose={() => setIsOpen(false)}
        location={location}
        stageName={stageName}
        notice={startNotice || null}
      />
    </>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { flex: 1, fontSize: 15, lineHeight: 21, fontWeight: '600', color: palette.text },
  action: { fontSize: 14, fontWeight: '700', color: palette.accentText },
})
