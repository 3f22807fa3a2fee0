/*
 * Reshapes the fixes of one receiver into the records of several phone modules, so that all of
 * them tell of the same car. Checkboxes on the desk decide which sources speak, and they are read
 * at each fix or call, so a change takes effect without a new watch. The clock error lives in the
 * receiver, where the records and the network time find it.
 */
import { byId, choice } from './controls'
import type { Fix, Receiver } from './receiver'
import type { Words } from './words'

// What the phone's own modules would give; the app's src/platform/sensors/ranvikTime.ts and rawGps.ts describe the records.

const SATELLITES = {
  visible: { beidou: 14, gps: 10, glonass: 6, galileo: 7, qzss: 3 },
  used: { beidou: 11, gps: 8, glonass: 3, galileo: 5, qzss: 1 },
}
/**
 * 11 + 8 + 3 + 5 + 1 = 28.
 */
const USED_TOTAL = Object.values(SATELLITES.used).reduce((sum, count) => sum + count)

const SECOND = 1000
const CLOCKS: [aheadMs: number, label: Words][] = [
  [0, ['时钟准', 'Clock right']],
  [3 * SECOND, ['快 3 秒', '+3 s']],
  [-120 * SECOND, ['慢 2 分', '−2 min']],
]

/** Satellites by themselves, the right time, an outside receiver, and where the app was installed from. */
export function nativeSide(receiver: Receiver) {
  const google = byId<HTMLInputElement>('google')
  const outside = byId<HTMLInputElement>('outside-receiver')
  const store = byId<HTMLInputElement>('from-store')
  // Needs showClock from below, so it can't run before choice has returned.
  const setClock = (aheadMs: number) => {
    receiver.clockAheadMs = aheadMs
    showClock(aheadMs)
  }
  const showClock = choice<number>('phone-clock', CLOCKS, setClock)
  showClock(0)

  const toGnss = ({ coords, timestamp }: Fix) => ({
    kind: 'fix',
    lat: coords.latitude,
    lng: coords.longitude,
    altitudeM: coords.altitude,
    accuracyM: coords.accuracy,
    bearingDeg: coords.heading,
    speedMps: coords.speed,
    gpsTime: timestamp,
    mocked: false,
    offsetMs: receiver.clockAheadMs,
    at: Date.now(),
  })
  // A null heading leaves the bearing key out altogether, as spreading false adds nothing.
  const toPoint = ({ coords, timestamp }: Fix) => ({
    device_time: timestamp,
    lat: coords.latitude,
    lng: coords.longitude,
    provider: 'gps',
    source: 'nmea_direct',
    speed: coords.speed,
    accuracy: coords.accuracy,
    ...(coords.heading !== null && { bearing: coords.heading }),
  })

  return {
    /** The system's location service finds nothing on a phone without Google's services. */
    watch: (listener: (fix: Fix) => void) => receiver.watch((fix) => google.checked && listener(fix)),
    last: () => (google.checked ? receiver.last() : null),
    // Not tied to the google box: satellites are heard without those services. Each fix gives two
    // events, the satellite counts first.
    watchSatellites: (listener: (event: object) => void) =>
      receiver.watch((fix) => {
        listener({ kind: 'satellites', usedTotal: USED_TOTAL, ...SATELLITES })
        listener(toGnss(fix))
      }),
    // The same offset as in the satellite fixes, so both sources agree on how wrong the phone's
    // clock is.
    networkTime: () => ({ offsetMs: receiver.clockAheadMs, roundTripMs: 40, at: Date.now() }),
    receiver: {
      isOn: () => outside.checked,
      watch: (listener: (point: object) => void) => receiver.watch((fix) => outside.checked && listener(toPoint(fix))),
    },
    installer: () => (store.checked ? 'com.huawei.appmarket' : null),

    setClock,
    setGoogle(on: boolean) {
      // Setting the box from code fires no change event; none is needed, as watch and last read it
      // themselves.
      google.checked = on
    },
    setOutsideReceiver(on: boolean) {
      outside.checked = on
    },
  }
}
