// A stopwatch on the phone's monotonic clock (`mono`), which no correction of the time touches.

export interface Lap {
  /** From 1, in the order of the laps. */
  index: number
  totalMs: number
  splitMs: number
  /** Corrected time of day. */
  at: number
}

export interface StopwatchState {
  running: boolean
  /** When the present run began. */
  startedMono: number | null
  /** All finished runs. */
  accumulatedMs: number
  /** Newest first. */
  laps: Lap[]
}

export const INITIAL_STOPWATCH: StopwatchState = { running: false, startedMono: null, accumulatedMs: 0, laps: [] }

/** What the stopwatch shows, in ms. */
export const elapsedMs = ({ running, startedMono, accumulatedMs }: StopwatchState, mono: number): number =>
  running && startedMono !== null ? accumulatedMs + mono - startedMono : accumulatedMs

export const startStopwatch = (state: StopwatchState, mono: number): StopwatchState =>
  state.running ? state : { ...state, running: true, startedMono: mono }

export const stopStopwatch = (state: StopwatchState, mono: number): StopwatchState =>
  state.running ? { ...state, running: false, startedMono: null, accumulatedMs: elapsedMs(state, mono) } : state

export function lapStopwatch(state: StopwatchState, mono: number, at: number): StopwatchState {
  if (!state.running) return state
  const { laps } = state
  const totalMs = elapsedMs(state, mono)
  return {
    ...state,
    laps: [{ index: laps.length + 1, totalMs, splitMs: totalMs - (laps[0]?.totalMs ?? 0), at }, ...laps],
  }
}

export const resetStopwatch = (): StopwatchState => INITIAL_STOPWATCH

/** The indexes of the two laps; none with fewer than two. Of equal laps the newer one counts. */
export function lapExtremes(laps: readonly Lap[]): { fastest: number | null; slowest: number | null } {
  const [first] = laps
  if (!first || laps.length < 2) return { fastest: null, slowest: null }
  const fastest = laps.reduce((best, lap) => (lap.splitMs < best.splitMs ? lap : best), first)
  const slowest = laps.reduce((best, lap) => (lap.splitMs > best.splitMs ? lap : best), first)
  return { fastest: fastest.index, slowest: slowest.index }
}
