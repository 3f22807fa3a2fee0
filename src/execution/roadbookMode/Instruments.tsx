/*
 * Draws the status row and the instruments of the driving page: the speed gauge, and the odometer
 * panel with the compass or a banner about the receiver inside it. Both components get course and
 * readings from the parent, and take the upload state, the refused passes and the partial distance
 * from the stores themselves. A stale pause blanks the accuracy in the status row, but in the
 * gauge and the compass it only marks the values as old. Resetting the partial distance is done
 * here; resetting the total is handed up to the parent.
 */
import { router } from 'expo-router'
import { type LayoutRectangle, useWindowDimensions } from 'react-native'
import { useShallow } from 'zustand/react/shallow'
import { useIngestionStore } from '@/capture/ingestionStore'
import { numberOrNull } from '@/server/readers'
import { tapFeedback } from '@/ui/cues'
import { useExecutionStore } from '../executionStore'
import { useIsAsked } from '../handover/OtherRunBanner'
import { partialDistanceM } from '../odometer'
import type { WithheldReason } from '../roadbook/navigation'
import { ExecutionStatusBar } from './instruments/ExecutionStatusBar'
import { describeSyncBadge } from './instruments/instrumentTexts'
import { NavigationCompass } from './instruments/NavigationCompass'
import { OdometerPanel } from './instruments/OdometerPanel'
import { SpeedGauge } from './instruments/SpeedGauge'
import { type BannerProps, RoadBanner } from './RoadBanner'
import type { Readings } from './sampleLoop'
import type { Course } from './useCourse'
import type { ModeLayout } from './useModeLayout'

interface StatusRowProps {
  course: Course
  readings: Readings
  /** Renewed every few seconds. */
  now: number
  landscape: boolean
  onPressMore: (at: LayoutRectangle) => void
}

const openWaypoints = () => router.push('/waypoints-list')

/** This row follows the upload by itself: the count of points changes with every fix. */
export function StatusRow({ course, readings, now, landscape, onPressMore }: StatusRowProps) {
  const isAsked = useIsAsked()
  // The selector runs on each change of the store, and useShallow compares its result field by
  // field. A badge with equal fields therefore doesn't draw the row anew, even if it is a new
  // object.
  const sync = useIngestionStore(useShallow((state) => describeSyncBadge({ ...state, isAsked, now })))
  // Selected as a yes or no, so a second refused pass doesn't draw the row again. While there is
  // one, a badge of tone 'ok' is held back below; badges of other tones still show.
  const hasRefused = useExecutionStore((state) => state.nodePassQueue.refused.length > 0)
  return (
    <ExecutionStatusBar
      nextWaypointOrdinal={course.target?.ordinal ?? null}
      validatedWaypoints={course.waypoints.validated}
      totalWaypoints={course.waypoints.total}
      accuracyM={readings.pause === 'stale' ? null : numberOrNull(readings.point?.accuracy)}
      sync={hasRefused && sync?.tone === 'ok' ? null : sync}
      compact={landscape}
      onPressWaypoints={openWaypoints}
      onPressMore={onPressMore}
    />
  )
}

/**
 * Only portrait has a text of its own for 'waiting_previous_waypoint'. In landscape that reason
 * falls through to the general text about the opening range, as does every reason other than
 * 'mode_never'.
 */
const withheldText = (reason: WithheldReason | null, landscape: boolean): string | null => {
  if (reason === null) return null
  if (reason === 'mode_never') return '该航点不提供方向'
  return reason === 'waiting_previous_waypoint' && !landscape ? '通过上一航点后开启' : '未进入开启范围'
}

interface InstrumentsProps {
  course: Course
  readings: Readings
  layout: ModeLayout
  /** What is wrong with the receiver. */
  gps: BannerProps | null
  onResetTotal: () => void
}

/** On a lower screen a banner in larger type would press the boxes down until nobody can read them. */
const ROOM_FOR_LARGE_TYPE = 600

/**
 * On a low layout the receiver's banner takes the compass's place. LiveRoadbook passes the same
 * banner to StatusBanners only when the layout isn't low, so the two conditions have to stay
 * opposite or it would show twice.
 */
export function Instruments({ course, readings, layout, gps, onResetTotal }: InstrumentsProps) {
  const { wide, rowHeight } = layout
  // The compass shows nothing without a good position, and the boxes keep their height.
  const banner = layout.low ? gps : null
  const { limit, navigation } = course
  // Compared with ROOM_FOR_LARGE_TYPE: at 600 the banner's type may grow with the phone's setting,
  // at 599 it may not.
  const { height } = useWindowDimensions()
  const partialM = useExecutionStore((state) => partialDistanceM(state.odometer))
  const headingDeg = numberOrNull(readings.point?.bearing)
  // Shared by gauge and compass, so both turn old together. Its `landscape` is the layout's
  // `wide`, whereas the withheld text further down goes by `layout.landscape`.
  const look = { headingDeg, landscape: wide, rowHeight, isOld: readings.pause === 'stale' }
  return (
    <>
      <SpeedGauge
        {...look}
        // A banner with a key needs the height that a speed of a minute ago would take.
        isLimitOnly={banner?.action !== undefined}
        speedKph={readings.speedKph}
        limitKph={limit.limitKph}
        inSpeedZone={limit.inZone}
        zoneLabel={limit.zoneLabel}
        stageMaxKph={course.stageMaxKph}
      />
      <OdometerPanel
        totalM={course.totalM}
        partialM={partialM}
        longestM={course.finishM}
        stacked={wide}
        tablet={layout.tablet}
        rowHeight={rowHeight}
        onResetTotal={onResetTotal}
        onResetPartial={() => {
          // Taken from the store at the press, without a subscription. The partial distance is
          // cleared at once, with no question asked.
          useExecutionStore.getState().clearPartial()
          tapFeedback()
        }}
      >
        {layout.hasCompass &&
          (banner ? (
            <RoadBanner {...banner} allowFontScaling={height >= ROOM_FOR_LARGE_TYPE} />
          ) : (
            <NavigationCompass
              {...look}
              distanceM={navigation?.distanceM ?? null}
              relativeBearingDeg={navigation?.showArrow ? navigation.relativeBearingDeg : null}
              withheldLabel={withheldText(navigation?.withheldReason ?? null, layout.landscape)}
            />
          ))}
      </OdometerPanel>
    </>
  )
}
