import { StyleSheet, useWindowDimensions } from 'react-native'
import { TABLET_TIMES, useCarTimes } from '@/ui/screen/inCar'
import type { TripPoint } from '../../trip/exploreTrip'

// The roadbook is read from the driver's seat. Its figures and names are the largest type of the page; turns are a step
// below places, and a tablet, which stands farther away, has all of it half as large again.

const DISTANCE = 24

const typeOf = (times: number) => {
  const size = (fontSize: number, lineHeight: number) => ({
    fontSize: fontSize * times,
    lineHeight: lineHeight * times,
  })
  return StyleSheet.create({
    distance: size(DISTANCE, 30),
    smallDistance: size(20, 26),
    seq: size(14, 19),
    title: size(20, 27),
    smallTitle: size(18, 24),
    note: size(15, 21),
    tag: size(13, 19),
  })
}

export type RowType = ReturnType<typeof typeOf>

const ON_PHONES = typeOf(1)
const ON_TABLETS = typeOf(TABLET_TIMES)

/** The least width of the first column: the number and the symbol stand side by side there. */
const LEAST_WIDTH = 62
/** The widths of a figure and of the decimal point, as parts of the type's size: a little more than they take in bold. */
const DIGIT = 0.62
const DOT = 0.32

/** How far along the route, in kilometres; a dash where nobody knows. */
export const distanceText = ({ alongM }: Pick<TripPoint, 'alongM'>): string =>
  alongM === null ? '—' : (alongM / 1000).toFixed(2)

/** The type of all rows, and the room that it takes. The route's longest figure stands whole in the first column. */
export function useRowType(points: readonly TripPoint[]) {
  const window = useWindowDimensions()
  const times = useCarTimes()
  const digits = Math.max(...points.map((point) => distanceText(point).length)) - 1
  const distance = (digits * DIGIT + DOT) * DISTANCE * times * window.fontScale
  const type = times === 1 ? ON_PHONES : ON_TABLETS
  return {
    type,
    distanceWidth: Math.ceil(Math.max(LEAST_WIDTH, distance)),
    tagHeight: type.tag.lineHeight * window.fontScale,
  }
}
