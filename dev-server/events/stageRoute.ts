import { lineThrough, type Point } from './route'

/** Where the demo stage starts: among the wind-carved rocks west of Dunhuang. */
const START = { lat: 40.516, lng: 93.09 }

/** The stage's bends, in km east and north of the start. */
const BENDS: Point[] = [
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
  [8.5, 3.35],
  [8.75, 3.75],
  [8.6, 4.15],
  [9, 4.4],
  [9.6, 4.3],
  [10.1, 4.5],
]

/** The demo stage as a fine line, some 19 km long. */
export const STAGE_ROUTE: Point[] = lineThrough(START, BENDS)

/** A route of any length across open country, the same each time: bends some 750 m apart, mostly towards the east. */
export function openCountry(start: { lat: number; lng: number }, boxes: number, seed: number): Point[] {
  const bends: Point[] = [[0, 0]]
  for (let index = 1; index < boxes; index += 1) {
    const [east, north] = bends[index - 1] ?? [0, 0]
    const heading = 1.1 * Math.sin(index * 1.7 + seed) + 0.7 * Math.sin(index * 0.31 + 2 * seed)
    const km = 0.75 + 0.2 * Math.sin(index * 2.3 + seed)
    bends.push([east + km * Math.cos(heading), north + km * Math.sin(heading)])
  }
  return lineThrough(start, bends)
}
