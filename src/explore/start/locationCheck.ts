import { requestLocationWithRationale } from '@/consent/permissions/permissions'
import { openAppSettings } from '@/platform/otherApps/links'
import { locationPermission } from '@/platform/permissions'
import { locationServicesEnabled, turnLocationOn } from '@/platform/sensors/location'

/** Whether the phone is ready to find its way, and what can be done when it isn't. */
export interface LocationCheck {
  tone: 'ok' | 'warn' | 'bad'
  value: string
  fix: 'ask' | 'settings' | 'services' | null
}

/** Never rejects. */
export async function checkLocation(): Promise<LocationCheck> {
  try {
    if (!(await locationServicesEnabled())) return { tone: 'bad', value: '系统定位没开', fix: 'services' }
    const { granted, canAskAgain, android } = await locationPermission.check()
    if (!granted && canAskAgain) return { tone: 'bad', value: '还没允许定位', fix: 'ask' }
    if (!granted) return { tone: 'bad', value: '定位权限被关了', fix: 'settings' }
    if (android?.accuracy === 'coarse') return { tone: 'warn', value: '只给了大概位置', fix: 'settings' }
    return { tone: 'ok', value: '精确位置已开', fix: null }
  } catch {
    return { tone: 'warn', value: '查不到定位状态', fix: null }
  }
}

/** Does what the check asks for; another check tells whether it helped. */
export async function fixLocation({ fix }: LocationCheck): Promise<void> {
  if (fix === 'ask') await requestLocationWithRationale()
  else if (fix === 'services') await turnLocationOn().catch(() => {})
  else if (fix === 'settings') await openAppSettings().catch(() => {})
}
