/** A line drawing in a box of 100 by 100. */
export interface Strokes {
  lines: [number, number][][]
  /** Centre and radius. */
  rings: [number, number, number][]
}

/** The drawing as the path of a vector picture. */
export const pathOf = ({ lines, rings }: Strokes): string =>
  [
    ...lines.map((line) => `M${line.map((point) => point.join(' ')).join(' L')}`),
    ...rings.map(([x, y, r]) => `M${x - r} ${y} a${r} ${r} 0 1 0 ${2 * r} 0 a${r} ${r} 0 1 0 ${-2 * r} 0`),
  ].join(' ')
