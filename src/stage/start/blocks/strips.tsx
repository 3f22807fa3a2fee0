import type { StartMode } from '@/events/stageTasks'
import { formatCountdown, formatWindowRangeWithDate, type WindowPhase } from '@/events/startSchedule'
import { formatDistance, type StartZone } from '@/execution/roadbook/startZone'
import { Strip, type StripContent } from './Strip'

function zoneStrip(startMode: StartMode, zone: StartZone | null): StripContent {
  if (!zone) return { tone: 'warn', title: '未能确认车辆位置', note: '发车时会请你确认一次' }
  const { validationRadiusM } = zone
  const distance = formatDistance(zone.distanceM)
  const radius = validationRadiusM === null ? '验证半径未配置' : `验证半径 ${validationRadiusM} m`
  if (zone.zone === 'inside') {
    return { tone: 'ok', title: '✓ 已在发车区域内', note: `距发车点 ${distance} ｜ ${radius}` }
  }
  if (startMode === 'fixed') {
    return { tone: 'warn', title: '⚠ 车辆不在发车区域', note: `距发车点约 ${distance} ｜ ${radius}` }
  }
  return zone.zone === 'approaching'
    ? { tone: 'warn', title: '已进入发车区，保持前进', note: '不要停车 —— 驶入验证区即开始计时' }
    : { tone: 'info', title: '前往发车点', note: `开放半径 ${zone.openingRadiusM} m ｜ ${radius}` }
}

export const StartZoneStrip = ({ startMode, zone }: { startMode: StartMode; zone: StartZone | null }) => (
  <Strip {...zoneStrip(startMode, zone)} />
)

const CLOSING_SOON_MS = 180_000

function windowStrip(range: string, date: string, { phase, remainingMs }: WindowPhase): StripContent {
  const time = formatCountdown(remainingMs)
  if (phase === 'before') return { tone: 'info', title: `发车窗口 ${range} 开启`, note: `${date} ｜ 还有 ${time}` }
  if (phase === 'closed') return { tone: 'danger', title: `已超出发车窗口 ${range}`, note: `${date} ｜ 超窗 ${time}` }
  const tone = remainingMs > CLOSING_SOON_MS ? 'ok' : 'warn'
  return { tone, title: `发车窗口 ${range}`, note: `${date} ｜ 剩余 ${time}` }
}

type StartWindowStripProps = WindowPhase & { from: string | null; to: string | null }

export function StartWindowStrip({ from, to, ...phase }: StartWindowStripProps) {
  const window = formatWindowRangeWithDate(from, to)
  return window ? <Strip {...windowStrip(window.range, window.date, phase)} /> : null
}
