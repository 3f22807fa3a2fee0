/*
 * Collects the app version, system and model that can go with feedback, and puts them into one
 * readable line.
 */
import { deviceModel, systemVersion } from '@/platform/buildSettings'
import { resolveAppVersion } from '../about/appVersion'

/**
 * The maker is put in front only if the model doesn't begin with it: "vivo" and "V2309A" give
 * "vivo V2309A".
 */
export function modelName(brand: string | undefined, model: string | undefined): string | null {
  const name = model?.trim() ?? ''
  const maker = brand?.trim() ?? ''
  if (!name) return null
  return maker && !name.toLowerCase().startsWith(maker.toLowerCase()) ? `${maker} ${name}` : name
}

export const thisDevice = () => ({
  appVersion: resolveAppVersion(),
  platform: 'android',
  osVersion: systemVersion || null,
  deviceModel: modelName(deviceModel.brand, deviceModel.model),
})
/** Goes with feedback if the user likes. */
export type DeviceInfo = ReturnType<typeof thisDevice>

const PLATFORMS: Record<string, string> = { ios: 'iOS', android: 'Android' }

/**
 * Leaves out what is unknown along with its separator, as in "1.18.0 · Android 14 · vivo V2309A".
 */
export function deviceLine(info: DeviceInfo): string {
  const system = [PLATFORMS[info.platform] ?? info.platform, info.osVersion].filter(Boolean).join(' ')
  return [info.appVersion, system, info.deviceModel].filter(Boolean).join(' · ')
}
