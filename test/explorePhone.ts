import { vi } from 'vitest'
import type { TripFix } from '@/explore/location/tripFix'
import { devServer } from './devServer'
import type { Phone } from './phone'
import { phoneInHand } from './platform/phoneInHand'

// The explore side of a phone that is killed at any moment: journeys with a made-up receiver.

type Store = typeof import('@/explore/tripStore').useExploreTripStore
type Reading = import('@/platform/sensors/location').LocationReading

interface Receiver {
  onPosition: ((reading: Reading) => void) | null
  isOff: boolean
}

const receivers = new Map<unknown, Receiver>()
/** That of the phone in hand, where a test has several. */
function receiver(): Receiver {
  const phone = phoneInHand.getStore()
  const own = receivers.get(phone) ?? { onPosition: null, isOff: false }
  receivers.set(phone, own)
  return own
}

vi.doMock('@/platform/permissions', () => ({ locationPermission: { check: async () => ({ granted: true }) } }))
vi.doMock('@/platform/sensors/location', () => ({
  watchPosition: async (onPosition: (reading: Reading) => void) => {
    if (receiver().isOff) throw new Error('Location is switched off')
    const own = receiver()
    own.onPosition = onPosition
    return () => {
      own.onPosition = null
    }
  },
}))

export class ExplorePhone {
  store!: Store

  constructor(private readonly phone: Phone) {}

  get state() {
    return this.store.getState()
  }

  get journey() {
    const { journey } = this.state
    if (!journey) throw new Error('There is no journey')
    return journey
  }

  /** The app runs, and this user is signed in. */
  async enter(userId: string): Promise<void> {
    this.phone.signIn(userId)
    this.store = (await import('@/explore/tripStore')).useExploreTripStore
    const reading = this.state.hydrate(userId)
    await this.phone.settle()
    await reading
    void this.state.startTracking()
    await this.phone.settle()
  }

  /** A route as the server prepares it for a start. */
  async prepare(routeId = 'route-yadan-sunset'): Promise<import('@/explore/trip/exploreTrip').ExploreTrip> {
    const { fetchTrip } = await import('@/explore/trip/tripApi')
    const { currentAccessToken } = await import('@/session/signedInUser')
    const asked = fetchTrip(routeId, currentAccessToken())
    await this.phone.settle()
    return asked
  }

  switchLocation(to: 'on' | 'off'): void {
    receiver().isOff = to === 'off'
  }

  async restart(userId: string): Promise<void> {
    receiver().onPosition = null
    await this.phone.restart()
    await this.enter(userId)
  }

  /** One fix, here and now. */
  fix({
    lat,
    lng,
    at: timestamp = this.phone.rightNow,
    accuracyM = 5,
  }: Partial<TripFix> & { lat: number; lng: number }): void {
    const coords = { latitude: lat, longitude: lng, accuracy: accuracyM, heading: 90, speed: 8 }
    receiver().onPosition?.({ coords: { ...coords, altitude: null, altitudeAccuracy: null }, timestamp })
  }

  /** Drives on, a fix a second. */
  async drive(seconds: number): Promise<void> {
    await this.phone.wait(seconds * 1000, () => {
      const { here } = this.state
      this.fix({ lat: here?.lat ?? 40.516, lng: (here?.lng ?? 93.09) + 0.0001 })
    })
  }

  /** The app is in front, and sends by itself. */
  async waitInFront(ms: number): Promise<void> {
    for (let passed = 0; passed < ms; passed += 10_000) {
      await this.phone.wait(10_000)
      // A picture takes its time to be read, which the phone's own time must not overtake.
      await this.state.flush({ isTimed: true })
      await this.phone.settle()
    }
  }

  /** Lets everything be sent that can be. */
  async flush(): Promise<void> {
    const sent = this.state.flush()
    await this.phone.settle()
    await sent
    await this.phone.settle()
  }
}

/** What the server has of the user's journeys. */
export const journeysOf = (userId: string) => devServer().state.journeys.of(userId)
