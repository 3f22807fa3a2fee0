import { StyleSheet, Text, View } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import type { SourceMode } from '@/capture/sources/gpsSource'
import { ErrorText } from '@/ui/ErrorText'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { Panel, palette, StatusTag } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { ignoreFailure, importLog, useShownMode } from './captureView'

const MODES: { key: SourceMode | 'gps_log_file'; icon: GlyphName; title: string; text: string; badge: string }[] = [
  {
    key: 'nmea_direct',
    icon: 'radio-outline',
    title: '原生直连',
    text: '接入外部 GPS 设备，适合高频采集。',
    badge: '专业模式',
  },
  {
    key: 'gps_connector_mock',
    icon: 'locate-outline',
    title: '系统定位',
    text: '用手机定位快速开始一段轨迹。',
    badge: '轻量模式',
  },
  {
    key: 'gps_log_file',
    icon: 'document-text-outline',
    title: '导入日志',
    text: '把历史 NMEA 日志回放成当前轨迹。',
    badge: '离线模式',
  },
]

export function CaptureModes() {
  const shownMode = useShownMode()
  const { setSourceMode } = useIngestionStore.getState()
  const inputError = useIngestionStore((state) => state.inputError)
  return (
    <Panel title="采集模式" subtitle="从用户角度，它们是三种开始轨迹的方式，而不是三种技术实现。" icon="grid-outline">
      {MODES.map(({ key, icon, title, text, badge }) => {
        const shown = key === shownMode
        return (
          <Tappable
            key={key}
            accessibilityRole="radio"
            aria-checked={shown}
            style={[styles.card, shown && styles.shown]}
            onPress={() => (key === 'gps_log_file' ? importLog() : ignoreFailure(setSourceMode(key)))}
          >
            <View style={styles.head}>
              <Glyph name={icon} size={20} color={shown ? palette.accent : palette.textSoft} />
              <Text style={styles.title}>{title}</Text>
              <StatusTag label={badge} tone={shown ? 'accent' : 'muted'} />
            </View>
            <Text style={styles.text}>{text}</Text>
          </Tappable>
        )
      })}
      <ErrorText text={inputError} />
    </Panel>
  )
}

const styles = StyleSheet.create({
  card: {
    gap: 6,
    padding: 14,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceRaised,
  },
  shown: { borderColor: palette.accent, backgroundColor: palette.accentSoft },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  title: { flex: 1, color: palette.text, fontSize: 15, fontWeight: '700' },
  text: { color: palette.textSoft, fontSize: 13, lineHeight: 19 },
})
