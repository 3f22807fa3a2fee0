// Which clock the tools go by. An offset is the phone's clock minus the reference: positive when the phone is ahead.

/** A satellite time counts while its newest fix is this young. @public */
export const GPS_FRESH_MS = 5000
/** A network time counts for so long, and is renewed as often. */
export const NTP_FRESH_MS = 600_000
/** Two good references never lie this far apart. @public */
export const SOURCE_DISAGREE_MS = 500
/** A time server's answer that took longer says too little about the time. */
export const NTP_MAX_ROUND_TRIP_MS = 500

interface Reference {
  offsetMs: number
  /** Device time of the measurement. */
  at: number
}

export interface TimeSource {
  kind: 'gps' | 'ntp' | 'device'
  offsetMs: number
  /** Both references are fresh and contradict each other. */
  disagree: boolean
}

interface References {
  gps: Reference | null
  ntp: Reference | null
  now: number
}

export function pickTimeSource({ gps, ntp, now }: References): TimeSource {
  const satellites = gps && now - gps.at <= GPS_FRESH_MS ? gps : null
  const network = ntp && now - ntp.at <= NTP_FRESH_MS ? ntp : null
  const disagree =
    satellites !== null && network !== null && Math.abs(satellites.offsetMs - network.offsetMs) > SOURCE_DISAGREE_MS
  if (satellites) return { kind: 'gps', offsetMs: satellites.offsetMs, disagree }
  if (network) return { kind: 'ntp', offsetMs: network.offsetMs, disagree }
  return { kind: 'device', offsetMs: 0, disagree }
}

export function medianOffset(offsets: readonly number[]): number | null {
  const sorted = [...offsets].sort((a, b) => a - b)
  const upper = sorted[sorted.length >> 1]
  if (upper === undefined) return null
  const lower = sorted[(sorted.length - 1) >> 1] ?? upper
  return (lower + upper) / 2
}

export const pushSample = <T>(samples: readonly T[], sample: T, most = 10): T[] => [...samples, sample].slice(-most)
