import { memo, useCallback, useEffect, useRef, useState } from 'react'
import { FlatList } from 'react-native'
import { monotonicNow } from '@/platform/monotonicClock'
import type { TripPoint } from '../../trip/exploreTrip'
import { PASSED_M } from '../../trip/routeLine'
import { RoadbookRow } from './RoadbookRow'
import type { RowState } from './rowState'
import { useRowType } from './rowType'

/** Somebody who reads in the list isn't called back to the route for so long. */
const LEFT_ALONE_MS = 10_000
const TRY_AGAIN_MS = 120

/** The farthest point that lies behind the walker; it changes with the points, not with every step. */
export const passedUpTo = (points: readonly TripPoint[], walkedAlongM: number | null): number | null =>
  points.reduce<number | null>(
    (furthest, { alongM }) =>
      walkedAlongM !== null && alongM !== null && alongM < walkedAlongM - PASSED_M
        ? Math.max(furthest ?? 0, alongM)
        : furthest,
    null,
  )

const GAP = 6
/** About as high as a row is that hasn't been laid out yet. */
const UNMEASURED = 100

/** Which row stands at the top: the one before the followed one, where both can be read whole. */
export function topRow(followed: number, heights: readonly (number | undefined)[], room: number): number {
  const before = Math.max(0, followed - 1)
  const both = heights.slice(before, followed + 1).reduce<number>((sum, one = UNMEASURED) => sum + one + GAP, GAP)
  return both > room ? followed : before
}

export interface TripRoadbookProps {
  points: TripPoint[]
  /** The next target. */
  currentKey: string | null
  /** The point that is kept in view. */
  followKey: string | null
  /** See `passedUpTo`. */
  passedM: number | null
  rowState: (point: TripPoint) => RowState
  onPressRow: (point: TripPoint) => void
  onPressDetail?: (point: TripPoint) => void
  arrowStyle: string
  /** The list is small. */
  compact: boolean
  /** So much of the list lies under what floats above the page's end. */
  coveredBelow: number
}

const isPassed = ({ alongM }: TripPoint, passedM: number | null) =>
  passedM !== null && alongM !== null && alongM <= passedM

/** Every point of the route, the turns included, with the walker's stretch in view. */
export const TripRoadbook = memo(function TripRoadbook(props: TripRoadbookProps) {
  const { points, currentKey, followKey, passedM, rowState, coveredBelow, ...looks } = props
  const rowType = useRowType(points)
  const list = useRef<FlatList<TripPoint>>(null)
  const draggedAt = useRef(Number.NEGATIVE_INFINITY)
  const again = useRef<ReturnType<typeof setTimeout>>(undefined)
  const [height, setHeight] = useState(0)
  const heights = useRef(new Map<string, number>())
  const followed = points.findIndex(({ pointKey }) => pointKey === followKey)

  useEffect(() => {
    if (followed < 0 || height === 0 || monotonicNow() - draggedAt.current < LEFT_ALONE_MS) return
    const index = topRow(
      followed,
      points.map(({ pointKey }) => heights.current.get(pointKey)),
      height,
    )
    list.current?.scrollToIndex({ index, animated: true })
  }, [followed, points, height])
  const onHeight = useCallback((point: TripPoint, rowHeight: number) => {
    heights.current.set(point.pointKey, rowHeight)
  }, [])
  useEffect(() => () => clearTimeout(again.current), [])

  const onScrollToIndexFailed = useCallback(({ index }: { index: number }) => {
    clearTimeout(again.current)
    again.current = setTimeout(() => list.current?.scrollToIndex({ index, animated: false }), TRY_AGAIN_MS)
  }, [])

  return (
    <FlatList
      ref={list}
      data={points}
      extraData={props}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      keyExtractor={({ pointKey }) => pointKey}
      renderItem={({ item }) => {
        const isCurrent = item.pointKey === currentKey
        return (
          <RoadbookRow
            {...looks}
            {...rowState(item)}
            point={item}
            {...rowType}
            onHeight={onHeight}
            current={isCurrent}
            passed={!isCurrent && isPassed(item, passedM)}
          />
        )
      }}
      showsVerticalScrollIndicator={false}
      onScrollBeginDrag={() => {
        draggedAt.current = monotonicNow()
      }}
      onScrollToIndexFailed={onScrollToIndexFailed}
      contentContainerStyle={{ padding: 8, paddingBottom: 8 + coveredBelow, gap: GAP }}
    />
  )
})
