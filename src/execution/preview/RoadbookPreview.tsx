import { useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { selectActiveRoadbook, useWorkbenchStore } from '@/events/workbenchStore'
import { Glyph } from '@/ui/Glyph'
import { useGoBack } from '@/ui/screen/goBack'
import { useOpenTab } from '@/ui/screen/openTab'
import { AppScreen, EmptyState, PrimaryButton } from '@/ui/screenKit'
import { INSTRUMENT_PALETTE, instrumentStyles } from '../instrumentPalette'
import { ModeSwitch, type RoadbookLook } from './ModeSwitch'
import { RoadbookScrollList } from './RoadbookScrollList'

/** All boxes of the selected stage, to be read before the start. */
export function RoadbookPreview() {
  const openTab = useOpenTab()
  const goBack = useGoBack('trips')
  const roadbook = useWorkbenchStore(selectActiveRoadbook)
  const [look, setLook] = useState<RoadbookLook>('graphic')
  return (
    <AppScreen fullBleed hideAuthButton scroll={false} surfaceColor="#E7EBEF">
      <View style={styles.bar}>
        <Pressable
          role="button"
          accessibilityLabel="返回赛段"
          style={({ pressed }) => [styles.back, pressed && instrumentStyles.pressed]}
          onPress={goBack}
        >
          <Glyph name="arrow-back" size={22} color={INSTRUMENT_PALETTE.text} />
        </Pressable>
        <View style={styles.titles}>
          <Text role="heading" numberOfLines={1} style={styles.title}>
            {roadbook?.stage?.stageName || roadbook?.event.name || '赛段路书'}
          </Text>
          {roadbook && (
            <Text numberOfLines={1} style={styles.subtitle}>
              V{roadbook.currentVersion.versionNo} · 共 {roadbook.items.length} 个节点
            </Text>
          )}
        </View>
        {roadbook && <ModeSwitch mode={look} onChange={setLook} />}
      </View>
      {roadbook ? (
        <RoadbookScrollList key={look} mode={look} roadbook={roadbook} />
      ) : (
        <View style={styles.empty}>
          <EmptyState
            icon="cloud-download-outline"
            title="还没有本地路书"
            body="先下载当前活动路书。下载完成后可离线浏览。"
            action={<PrimaryButton label="去活动页下载" icon="calendar-outline" onPress={() => openTab('events')} />}
          />
        </View>
      )}
    </AppScreen>
  )
}

const styles = StyleSheet.create({
  bar: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingRight: 10,
    backgroundColor: INSTRUMENT_PALETTE.surface,
  },
  back: { width: 52, height: 56, alignItems: 'center', justifyContent: 'center' },
  titles: { flex: 1 },
  title: { color: INSTRUMENT_PALETTE.text, fontSize: 17, lineHeight: 23, fontWeight: '800' },
  subtitle: { color: INSTRUMENT_PALETTE.muted, fontSize: 12, lineHeight: 17 },
  empty: { flex: 1, justifyContent: 'center', padding: 16 },
})
