import { type Desk, desk } from '../desk'
import type { RanvikTimeModule } from './ranvikTime'

const onDesk = (desk: Desk): RanvikTimeModule => ({
  addListener: (_event, listener) => ({ remove: desk.watchSatellites(listener) }),
  startGnss: () => true,
  stopGnss: () => {},
  elapsedRealtime: () => performance.now(),
  bootCount: () => null,
  async ntpSync(host) {
    if (!desk.isOnline()) throw new Error(`${host} timed out.`)
    return desk.networkTime()
  },
  restartApp() {
    window.location.reload()
    return true
  },
})

/** A browser hears no satellites; the phone on the desk does. */
export const RanvikTime: RanvikTimeModule | null = desk && onDesk(desk)

/** On some systems a browser's steady clock stands still while the computer does. */
export const countsSleep = false
