import { readBattery } from '@/platform/battery'
import { openAppSettings } from '@/platform/links'

/** Below this a phone that isn't charging may not last a stage. */
export const LOW_BATTERY = 0.3

export interface BatteryCheck {
  tone: 'ok' | 'warn' | 'bad'
  value: string
  /** The system may stop the app in the background to save power. */
  optimized: boolean
  /** 0 to 1; null when it isn't known. */
  level: number | null
  /** On the charger, also when full. */
  charging: boolean
}

export const isBatteryLow = ({ level, charging }: Pick<BatteryCheck, 'level' | 'charging'>): boolean =>
  level !== null && level < LOW_BATTERY && !charging

export const batteryPercent = (level: number): string => `${Math.round(level * 100)}%`

/** Never fails. */
export async function checkBattery(): Promise<BatteryCheck> {
  try {
    const { level, charging, optimized } = await readBattery()
    const isLow = isBatteryLow({ level, charging })
    const parts = [
      level === null ? '电量未知' : batteryPercent(level),
      optimized ? '会被省电限制' : '不受限制',
      ...(isLow ? ['建议充电'] : []),
    ]
    return { tone: optimized ? 'bad' : isLow ? 'warn' : 'ok', value: parts.join(' · '), optimized, level, charging }
  } catch {
    return { tone: 'warn', value: '查不到电量', optimized: false, level: null, charging: false }
  }
}

/** The app's own page in the system settings: use of the battery, permissions. */
export const openBatterySettings = (): Promise<void> => openAppSettings().catch(() => {})
