/*
 * Lists the three ways to feed a track as cards, with the store's input error beneath them.
 */
import { useIngestionStore } from '@/capture/ingestionStore'
import { ErrorText } from '@/ui/ErrorText'
import { Panel } from '@/ui/screenKit'
import { type SourceCard, SourceCards } from './SourceCards'

/**
 * The keys drive what a tap does: SourceCards hands the first two to the store as modes and
 * answers gps_log_file with a file import.
 */
const MODES: SourceCard[] = [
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

export const CaptureModes = () => (
  <Panel title="采集模式" subtitle="从用户角度，它们是三种开始轨迹的方式，而不是三种技术实现。" icon="grid-outline">
    <SourceCards sources={MODES} />
    <ErrorText text={useIngestionStore((state) => state.inputError)} />
  </Panel>
)
