/** Where the demo stage starts: among the wind-carved rocks west of Dunhuang. */
const START = { lat: 40.516, lng: 93.09 }

/** The stage's bends, in km east and north of the start. */
const BENDS: [number, number][] = [
  [0, 0],
  [0.45, 0.12],
  [0.9, 0.08],
  [1.25, 0.3],
  [1.3, 0.62],
  [1.62, 0.78],
  [2.1, 0.7],
  [2.55, 0.95],
  [2.6, 1.25],
  [2.95, 1.4],
  [3.5, 1.3],
  [3.75, 1],
  [3.6, 0.72],
  [3.9, 0.5],
  [4.5, 0.55],
  [4.95, 0.85],
  [4.9, 1.3],
  [4.5, 1.55],
  [4.55, 1.9],
  [4.2, 2.1],
  [3.6, 2],
  [3.2, 2.25],
  [3.25, 2.6],
  [3.65, 2.75],
  [4.3, 2.7],
  [4.7, 2.95],
  [5.3, 2.9],
  [5.7, 2.5],
  [6.2, 2.45],
  [6.45, 2.15],
  [6.9, 2.2],
  [7.1, 2.6],
  [6.85, 2.9],
  [6.95, 3.25],
  [7.4, 3.4],
  [8, 3.2],
]

const STEPS = 30
const KM_PER_DEGREE = 111.32

/** A smooth curve through four values in a row, between the middle two. */
const between = (a: number, b: number, c: number, d: number, t: number) =>
  0.5 * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t + (3 * b - a - 3 * c + d) * t ** 3)

const bend = (index: number) => BENDS[Math.min(BENDS.length - 1, Math.max(0, index))] ?? [0, 0]

/** The demo stage as a fine line of [latitude, longitude], some 16 km long. */
export const STAGE_ROUTE: [number, number][] = Array.from({ length: (BENDS.length - 1) * STEPS + 1 }, (_, step) => {
  const index = Math.floor(step / STEPS)
  const around = [-1, 0, 1, 2].map((offset) => bend(index + offset)) as [number, number][]
  const along = (axis: 0 | 1) => {
    const [a = 0, b = 0, c = 0, d = 0] = around.map((point) => point[axis])
    return between(a, b, c, d, (step % STEPS) / STEPS)
  }
  const lat = START.lat + along(1) / KM_PER_DEGREE
  const lng = START.lng + along(0) / (KM_PER_DEGREE * Math.cos((START.lat * Math.PI) / 180))
  return [Number(lat.toFixed(7)), Number(lng.toFixed(7))]
})
