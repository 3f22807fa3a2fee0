import type { BatteryReading } from './battery'
import { desk } from './desk'

type BatteryNavigator = Partial<{ getBattery(): Promise<{ level: number; charging: boolean }> }>

/** Some browsers tell nothing of the battery; none of them knows the setting. */
export async function readBattery(): Promise<BatteryReading> {
  const battery = desk?.sensors().battery ?? (await (navigator as BatteryNavigator).getBattery?.())
  return { level: battery?.level ?? null, charging: battery?.charging ?? false, optimized: false }
}
