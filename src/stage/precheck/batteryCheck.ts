import { readBattery } from '@/platform/battery'
import { openAppSettings } from '@/platform/otherApps/links'

/** Below this a phone that isn't charging may not last the drive. @public */
export const LOW_BATTERY = 0.3

export interface BatteryCheck {
  tone: 'ok' | 'warn' | 'bad'
  value: string
  /** The system may stop the app to save power. */
  optimized: boolean
  level: number | null
  charging: boolean
}

export const isBatteryLow = ({ level, charging }: Pick<BatteryCheck, 'level' | 'charging'>): boolean =>
  level !== null && level < LOW_BATTERY && !charging

export const batteryPercent = (level: number): string => `${Math.round(level * 100)}%`

/** Never rejects. */
export async function checkBattery(): Promise<BatteryCheck> {
  const reading = await readBattery().catch(() => null)
  if (!reading) return { tone: 'warn', value: '查不到电量', optimized: false, level: null, charging: false }
  const { level, charging, optimized } = reading
  const isLow = isBatteryLow({ level, charging })
  const words = [
    level === null ? '电量未知' : batteryPercent(level),
    optimized ? '会被省电限制' : '不受限制',
    ...(isLow ? ['建议充电'] : []),
  ]
  const tone = optimized ? 'bad' : isLow ? 'warn' : 'ok'
  return { tone, value: words.join(' · '), optimized, level, charging }
}

/** Never rejects. */
export const openBatterySettings = (): Promise<void> => openAppSettings().catch(() => {})
