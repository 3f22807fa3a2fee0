import { ask, type Question } from '@/server/answers'
import { type BatteryCheck, checkBattery } from '@/stage/precheck/batteryCheck'
import { useQuestion } from '@/ui/loading/useLoaded'
import { checkLocation, fixLocation, type LocationCheck } from './locationCheck'

const LOCATION: Question<LocationCheck> = { key: 'location check', whose: null, load: checkLocation }
const BATTERY: Question<BatteryCheck> = { key: 'battery check', whose: null, load: checkBattery }

/** How the phone is prepared, looked at whenever the page comes to the front: from the system's settings, too. */
export const useStartChecks = () => ({
  location: useQuestion(LOCATION, '').data,
  battery: useQuestion(BATTERY, '').data,
})

/** The answer of now, which the page shows as well. */
export const lookAtLocation = (): Promise<LocationCheck> => ask(LOCATION)

export async function mendLocation(check: LocationCheck): Promise<void> {
  await fixLocation(check).catch(() => {})
  await lookAtLocation()
}
