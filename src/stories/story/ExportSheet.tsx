/*
 * Lists the formats a story can be exported to and shares the file of the one tapped. The work
 * runs through the editor's `run`, so it takes part in the same `busy` state as the other jobs,
 * and all rows are disabled while any of them is going on. The sheet itself only remembers the
 * choice about the name and which row was tapped.
 */
import { useState } from 'react'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { Panel, palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { Toggle } from '@/ui/Toggle'
import type { StoryEditor } from './storyEditor'
import { EXPORT_FORMATS, shareStoryFile } from './storyFile'

interface ExportSheetProps {
  storyId: string
  state: Pick<StoryEditor, 'busy' | 'run' | 'say'>
  accessToken: string
  onClose: () => void
}

export function ExportSheet({ storyId, state, accessToken, onClose }: ExportSheetProps) {
  // Lives as long as the sheet is mounted; opening it again starts with the name shown.
  const [showName, setShowName] = useState(true)
  // `busy` tells that an export is running but not of which format. This holds the format, so that
  // the spinner stands in one row only.
  const [making, setMaking] = useState<string | null>(null)

  async function share(format: (typeof EXPORT_FORMATS)[number]) {
    setMaking(format.format)
    // `onClose` is handed over as `onReady`, so the sheet can close before the sharing is over.
    // The text that `shareStoryFile` resolves to goes to `say`, which belongs to the editor and
    // outlives the sheet.
    await state.run('export', '导出失败，请稍后再试。', async () => {
      state.say(await shareStoryFile({ storyId, format, showName, accessToken, onReady: onClose }))
    })
    // If the sheet has closed by now, React ignores this update.
    setMaking(null)
  }

  return (
    <Panel>
      <View style={styles.head}>
        <Text role="heading" style={styles.title}>
          导出
        </Text>
        <Text style={styles.switchLabel}>封面署我的昵称</Text>
        <Toggle label="封面署我的昵称" value={showName} onChange={setShowName} />
      </View>
      {EXPORT_FORMATS.map((format) => (
        <Tappable
          key={format.format}
          aria-label={`导出${format.label}`}
          disabled={state.busy !== null}
          onPress={() => void share(format)}
          style={styles.row}
        >
          <Glyph name={format.icon} size={20} color={palette.accentText} />
          <View style={styles.texts}>
            <Text style={styles.label}>{format.label}</Text>
            <Text style={styles.hint}>{format.hint}</Text>
          </View>
          {state.busy === 'export' && making === format.format ? (
            <ActivityIndicator size="small" color={palette.accent} />
          ) : (
            <Glyph name="share-outline" size={18} color={palette.textMuted} />
          )}
        </Tappable>
      ))}
      <Text style={styles.hint}>文件带Ranvik的品牌版头和官网二维码；导出后会打开系统分享面板。</Text>
    </Panel>
  )
}

/**
 * `title` grows to push the switch to the right edge, and `switchLabel` may shrink when the row
 * gets narrow.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  title: { flexGrow: 1, fontSize: 17, lineHeight: 24, fontWeight: '800', color: palette.text },
  switchLabel: { flexShrink: 1, fontSize: 13, lineHeight: 18, color: palette.textSoft },
  row: { minHeight: 52, flexDirection: 'row', alignItems: 'center', gap: 12 },
  texts: { flex: 1, gap: 1 },
  label: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  hint: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
