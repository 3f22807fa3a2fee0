import { acquireSystemGnss, fixToLocation } from '@/capture/sources/systemGnss'
import { now } from '@/platform/clock'
import { locationPermission } from '@/platform/permissions'
import { currentPosition, type LocationReading, type PositionPace, watchPosition } from '@/platform/sensors/location'
import { arrivalOf, type TripFix, tripFixOf } from './tripFix'

const TRY_AGAIN_MS = 10_000
const YOUNG_MS = 10_000

const arriving = (reading: LocationReading) => tripFixOf(reading, now())

/** Two sources at once: the location service, and the satellite receiver where the app has its own way to it. */
export class PositionTracker {
  private stops: (() => void)[] = []
  /** Another number is another session; what an earlier one still delivers counts no more. */
  private session = 0
  private isOn = false

  constructor(
    private readonly pace: PositionPace,
    private readonly onFix: (fix: TripFix) => void,
  ) {}

  /** Whether positions come. Never asks for the permission, and never rejects. */
  async start(): Promise<boolean> {
    if (this.isOn) return this.stops.length > 0
    this.isOn = true
    this.session += 1
    const own = this.session
    const keep = (stop: () => void) => (own === this.session ? this.stops.push(stop) : stop())
    const receive = (reading: LocationReading | null) => {
      if (reading && own === this.session) this.onFix(arriving(reading))
    }
    const { granted } = await locationPermission.check().catch(() => ({ granted: false }))
    if (own !== this.session) return false
    if (!granted) {
      this.isOn = false
      return false
    }
    try {
      keep(acquireSystemGnss((event) => event.kind === 'fix' && receive(fixToLocation(event))))
    } catch {
      // There is still the location service.
    }
    const watch = (): Promise<unknown> =>
      watchPosition(receive, () => {}, this.pace).then(keep, () => {
        // Location may be switched on while the app stays in front.
        const again = setTimeout(() => void watch(), TRY_AGAIN_MS)
        keep(() => clearTimeout(again))
      })
    await watch()
    return own === this.session
  }

  /** Asks for a position, for services that tell only of changes, and nothing while one stands still. Never rejects. */
  async look(): Promise<void> {
    const own = this.session
    const reading = await currentPosition().catch(() => null)
    if (!reading || own !== this.session || !this.isOn) return
    const fix = arriving(reading)
    // The service may give a position from before the signal was lost.
    if (Math.abs(arrivalOf(fix) - fix.at) < YOUNG_MS) this.onFix(fix)
  }

  stop(): void {
    this.session += 1
    this.isOn = false
    for (const stop of this.stops.splice(0)) stop()
  }
}
