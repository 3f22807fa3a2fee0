interface DistanceForm {
  /** Metres are rounded to so many. */
  step?: 1 | 10
  decimals?: 0 | 1 | 2
  /** From so many metres on kilometres have no decimals. */
  wholeFrom?: number
}

/** Rounds before it divides: 1.15 has no exact form, and `toFixed` would make 1.1 of it. */
export function kilometres(metres: number, decimals: 0 | 1 | 2): string {
  const steps = 10 ** decimals
  return (Math.round((metres * steps) / 1000) / steps).toFixed(decimals)
}

/** A distance in the unit that suits it. */
export function distanceText(metres: number, form: DistanceForm = {}): string {
  const { step = 1, decimals = 1, wholeFrom = Number.POSITIVE_INFINITY } = form
  if (metres < 1000) return `${Math.round(metres / step) * step} m`
  return `${kilometres(metres, metres < wholeFrom ? decimals : 0)} km`
}
