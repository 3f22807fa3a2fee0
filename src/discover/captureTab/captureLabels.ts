/*
 * Maps status codes of a capture source to Chinese labels through three tables, one for each kind
 * of code.
 */
import { ofTable } from '@/server/readers'

// What the capture screens show for the codes of a source's status.

const RUNTIME_STATES: Record<string, string> = {
  idle: '待开始',
  starting: '正在获取定位',
  running: '记录中',
  stopped: '已停止',
  unsupported: '当前构建不支持',
  error: '需要处理',
}

const PROVIDERS: Record<string, string> = {
  'native-bridge': '原生桥接',
  'location-service': '系统定位',
  simulated: '模拟数据',
  gps_mock: '模拟 GPS',
  gps: 'GPS',
}

const CONNECTIONS: Record<string, string> = {
  'awaiting-native-module': '等待原生模块',
  'system-location': '系统定位',
  'simulated-fallback': '模拟回退',
  'native-stream': '原生流',
  nmea_direct: '原生直连',
  gps_connector_mock: '系统定位',
  'gps-log-file': '日志文件导入',
}

/**
 * A code without an entry is shown as it is, so a new state stays visible: running gives 记录中,
 * while paused would give "paused".
 */
export const formatRuntimeState = (state: string): string => ofTable(RUNTIME_STATES, state) ?? state

/**
 * A missing or empty hint gives the dash; an unlisted one is shown raw.
 */
export const formatProvider = (hint?: string | null): string => (hint ? (ofTable(PROVIDERS, hint) ?? hint) : '—')

export const formatConnectionHint = (hint?: string | null): string =>
  hint ? (ofTable(CONNECTIONS, hint) ?? hint) : '—'

/** The local time of day. */
export const formatTime = (ms?: number | null): string => (ms ? new Date(ms).toLocaleTimeString() : '—')
