/*
 * Shows the ways to give a line as cards, the picker of the chosen way below them, and a preview
 * once the draft has a line of two points or more. The pickers get the step's own props and write
 * to the draft through `change`, so this component holds no state. The preview reads the draft
 * alone and works the same whichever picker filled it.
 */
import { StyleSheet, Text, View } from 'react-native'
import { ChoiceCard, FormCard, formStyles } from '@/ui/formKit'
import type { GlyphName } from '@/ui/Glyph'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/theme'
import { TRIM_ENDS_M } from '../draftChecks'
import { RouteShape } from '../RouteShape'
import { NO_LINE, type RouteDraft, type RouteSource } from '../routeDraft'
import { formatKm, lineLength } from '../routeLine'
import type { StepProps } from '../stepProps'
import { FilePicker } from './FilePicker'
import { JourneyPicker } from './JourneyPicker'
import { PlacesEditor } from './PlacesEditor'

/**
 * One card for each way a user can choose. `gpx` has none of its own; a draft with that source
 * shows the file card as selected.
 */
const SOURCES: { source: RouteSource; title: string; badge?: string; body: string; icon: GlyphName }[] = [
  {
    source: 'journey',
    title: '用我走过的一段旅程',
    badge: '推荐',
    body: '选一段你在Ranvik里跑完的赛段旅程（最近 90 天）',
    icon: 'footsteps-outline',
  },
  {
    source: 'places',
    title: '按地点添加',
    body: '依次搜索起点、途经点、终点，平台帮你生成路线',
    icon: 'location-outline',
  },
  {
    source: 'file',
    title: '导入路线',
    body: 'GPX、KML 轨迹，或 Word、PDF、TXT 里的路线说明都可以，上传后我们来整理路线',
    icon: 'document-attach-outline',
  },
]

/**
 * Null means that a source has no picker, so a `gpx` draft shows the cards and, if it has a line,
 * the preview.
 */
const PICKERS = { journey: JourneyPicker, places: PlacesEditor, file: FilePicker, gpx: null }

/** How the route goes: from an own journey, from places, or from a file. */
export function LineStep(props: StepProps) {
  const { draft, change } = props
  // Null both when nothing is chosen yet and when the source has no picker.
  const Picker = draft.source && PICKERS[draft.source]

  function choose(source: RouteSource) {
    // Pressing the selected card again must not clear the line that is already there. A `gpx`
    // draft does go on from here when the file card is pressed, and becomes a `file` one.
    if (source === draft.source) return
    // A line belongs to the source it came from, so switching resets it. The places are emptied
    // too, unless the new source is the one that uses them.
    change({ source, ...NO_LINE, ...(source !== 'places' && { places: [] }) })
  }

  return (
    <>
      {SOURCES.map(({ source, ...card }) => (
        <ChoiceCard
          key={source}
          {...card}
          selected={draft.source === source || (source === 'file' && draft.source === 'gpx')}
          onPress={() => choose(source)}
        />
      ))}
      {Picker ? <Picker {...props} /> : null}
      {draft.line.length > 1 ? <Preview draft={draft} /> : null}
    </>
  )
}

/**
 * Prefers the draft's own distance, because the line may have been thinned and would measure
 * shorter; only a null distance is measured from the line. The note about hidden ends is left out
 * for lines planned from places.
 */
const Preview = ({ draft: { line, distanceM, source, sourceLabel } }: { draft: RouteDraft }) => (
  <FormCard title="预览">
    <View style={styles.preview}>
      <RouteShape line={line} width={200} height={150} />
      <View style={styles.texts}>
        <Text style={styles.distance}>{formatKm(distanceM ?? lineLength(line))}</Text>
        {sourceLabel ? (
          <Text numberOfLines={3} style={formStyles.muted}>
            {sourceLabel}
          </Text>
        ) : null}
        <Text style={formStyles.muted}>● 起点　○ 终点</Text>
      </View>
    </View>
    {source === 'places' ? null : (
      <View style={styles.privacy}>
        <Glyph name="shield-checkmark-outline" size={18} color={palette.successText} />
        <Text style={[formStyles.muted, styles.fill]}>
          {`起点、终点附近 ${TRIM_ENDS_M} 米会自动隐去（可能是家或单位）。审核人员看得到完整轨迹，路线发布时起终点由平台重新确定。`}
        </Text>
      </View>
    )}
  </FormCard>
)

/**
 * The texts ask for at least 96 beside the drawing and wrap below it where the card is too narrow.
 */
const styles = StyleSheet.create({
  preview: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 14 },
  texts: { flexGrow: 1, flexBasis: 96, gap: 4 },
  distance: { fontSize: 22, lineHeight: 30, fontWeight: '800', color: palette.text },
  privacy: { flexDirection: 'row', gap: 8 },
  fill: { flex: 1 },
})
