import * as Battery from 'expo-battery'

export interface BatteryReading {
  /** 0 to 1; null when the device doesn't tell. */
  level: number | null
  /** On the charger, also when full. */
  charging: boolean
  /** The system may stop the app in the background to save power. `openAppSettings` leads to the setting. */
  optimized: boolean
}

/** Rejects when the system doesn't answer. */
export async function readBattery(): Promise<BatteryReading> {
  const [level, state, optimized] = await Promise.all([
    Battery.getBatteryLevelAsync(),
    Battery.getBatteryStateAsync(),
    Battery.isBatteryOptimizationEnabledAsync(),
  ])
  const { CHARGING, FULL } = Battery.BatteryState
  return { level: level >= 0 ? level : null, charging: state === CHARGING || state === FULL, optimized }
}
