import type { NormalizedPoint } from './trackPoint'

// After hours without network tens of thousands of points are saved every two seconds. Points never change, so
// their text is made once, for runs of neighbouring numbers, and kept for as long as the run's first point.

const RUN_LENGTH = 1024

interface Run {
  last: NormalizedPoint
  length: number
  text: string
}

const runs = new WeakMap<NormalizedPoint, Run>()

/** JSON in plain ASCII: a single wider character would double the memory of a text that it is joined to. */
export const asciiJson = (value: unknown): string =>
  JSON.stringify(value).replace(
    /[\u0080-\uffff]/g,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
  )

const runOf = (point: NormalizedPoint) => Math.floor(point.sequence_no / RUN_LENGTH)

function endOfRun(points: readonly NormalizedPoint[], start: number, first: NormalizedPoint): number {
  let end = Math.min(points.length, start + RUN_LENGTH - (first.sequence_no % RUN_LENGTH))
  // Numbers may leave gaps; then the run ends earlier.
  while (end > start + 1 && runOf(points[end - 1] as NormalizedPoint) !== runOf(first)) end -= 1
  return end
}

/**
 * The text of `fields` with the points as one more member, in parts that follow one another. The points are those
 * of one track, in ascending order of their numbers.
 */
export function jsonWithPoints(fields: object, name: string, points: readonly NormalizedPoint[]): string[] {
  const parts = [`${asciiJson(fields).slice(0, -1)},"${name}":[`]
  let start = 0
  while (start < points.length) {
    const first = points[start] as NormalizedPoint
    const end = endOfRun(points, start, first)
    const last = points[end - 1] as NormalizedPoint
    const known = runs.get(first)
    const grown = known && known.length <= end - start && points[start + known.length - 1] === known.last
    let run = grown ? known : { last, length: 0, text: '' }
    if (run.length < end - start) {
      const added = asciiJson(points.slice(start + run.length, end)).slice(1, -1)
      run = { last, length: end - start, text: `${run.text}${added},` }
      runs.set(first, run)
    }
    parts.push(end < points.length ? run.text : run.text.slice(0, -1))
    start = end
  }
  parts.push(']}')
  return parts
}
