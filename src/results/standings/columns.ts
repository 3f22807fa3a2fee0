import { useMemo } from 'react'
import { useWindowDimensions, type ViewStyle } from 'react-native'

type Width = Pick<ViewStyle, 'width' | 'minWidth' | 'flex'>

/** On a narrower page, in normal type, a name would have no room left. */
const LEAST_WIDTH = 320

/** Wide enough for the phone's type, so that no time ends in dots. */
export function columnsFor({ width, fontScale }: { width: number; fontScale: number }) {
  const isStacked = width / fontScale < LEAST_WIDTH
  const inColumns = (share: number): Width => (isStacked ? {} : { width: share * fontScale })
  return {
    /** Times and gaps have no room beside the names, and stand below them. */
    isStacked,
    rank: { width: 32 * fontScale },
    name: { flex: 1, minWidth: 0 },
    value: inColumns(86),
    gap: inColumns(74),
  }
}
/** The head of a board and its lines stand in the same columns. */
export type Columns = ReturnType<typeof columnsFor>

export function useColumns(): Columns {
  const { width, fontScale } = useWindowDimensions()
  return useMemo(() => columnsFor({ width, fontScale }), [width, fontScale])
}
