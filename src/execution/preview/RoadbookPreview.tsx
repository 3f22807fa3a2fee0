/*
 * Shows the active roadbook from the workbench store, or a hint to download one if there is none.
 * The header, the standstill banner and the list all hang on that one value, so they appear and
 * vanish together. The chosen look is kept here, between the switch that changes it and the list
 * that draws it.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { selectActiveRoadbook, useWorkbenchStore } from '@/events/workbenchStore'
import { InstrumentPage } from '../InstrumentPage'
import { describeStandstill } from '../roadbook/boxAtDistance'
import { NoRoadbook } from '../roadbookMode/MissingRoadbook'
import { RoadBanner } from '../roadbookMode/RoadBanner'
import { ModeSwitch, type RoadbookLook } from './ModeSwitch'
import { RoadbookScrollList } from './RoadbookScrollList'

/** All boxes of the selected stage, to be read before the start. */
export function RoadbookPreview() {
  const roadbook = useWorkbenchStore(selectActiveRoadbook)
  // The look is also the list's key, so a change mounts a new list, which begins at the top again.
  const [look, setLook] = useState<RoadbookLook>('graphic')
  // Without a roadbook this stays empty, and no banner is drawn.
  const standstill = roadbook && describeStandstill(roadbook.items)
  return (
    <InstrumentPage
      title={roadbook?.stage?.stageName || roadbook?.event.name || '赛段路书'}
      subtitle={roadbook && `V${roadbook.currentVersion.versionNo} · 共 ${roadbook.items.length} 个节点`}
      back="返回赛段"
      trailing={roadbook && <ModeSwitch mode={look} onChange={setLook} />}
    >
      {standstill && (
        // In the page's own column it would take the room that few boxes leave.
        <View>
          <RoadBanner tone="warn" title={standstill.label} text={standstill.hint} />
        </View>
      )}
      {roadbook ? (
        <RoadbookScrollList key={look} mode={look} roadbook={roadbook} />
      ) : (
        <View style={styles.empty}>
          <NoRoadbook body="先下载当前活动路书。下载完成后可离线浏览。" />
        </View>
      )}
    </InstrumentPage>
  )
}

const styles = StyleSheet.create({ empty: { flex: 1, justifyContent: 'center', padding: 16 } })
