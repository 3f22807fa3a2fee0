const HOUR_MS = 3_600_000
const DAY_MS = 24 * HOUR_MS
/** Beijing's time is ahead of the world's by as much. */
const BEIJING_MS = 8 * HOUR_MS

/** How far a clock has to be moved for an hour of today in Beijing. */
export function untilHour(hour: number): number {
  const beijing = Date.now() + BEIJING_MS
  return Math.floor(beijing / DAY_MS) * DAY_MS + hour * HOUR_MS - beijing
}

/** Moves the clock of one world; it goes on at its usual pace. Gives the function that sets it right again. */
export function moveClock(world: { Date: DateConstructor }, byMs: number): () => void {
  const right = world.Date
  const now = () => right.now() + byMs
  world.Date = new Proxy(right, {
    construct: (_, values, target) => Reflect.construct(right, values.length > 0 ? values : [now()], target),
    get: (_, name) => (name === 'now' ? now : Reflect.get(right, name)),
  })
  return () => {
    world.Date = right
  }
}
