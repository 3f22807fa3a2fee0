/*
 * Puts together the page on which a stage is driven. The hooks run first: roadbook and readings go
 * into useCourse, and its result feeds the instruments, boxes, alarm, photos and end questions.
 * The pieces are then built once as elements and placed in two columns on a wide layout or in one
 * stack otherwise. Which box is on top follows from the execution store's progress, where a
 * viewIndex of null means following the car. Without a roadbook the status row and instruments are
 * left out, while banners, footer and end questions stay.
 */
import { StatusBar } from 'expo-status-bar'
import { useState } from 'react'
import { type LayoutRectangle, StyleSheet, Text, View } from 'react-native'
import { useSignedInUser } from '@/session/signedInUser'
import { tapFeedback } from '@/ui/cues'
import { useGoBack } from '@/ui/screen/goBack'
import { useInsets } from '@/ui/screen/insets'
import { AppScreen, InfoRow } from '@/ui/screenKit'
import { palette } from '@/ui/theme'
import { useNow } from '@/ui/useNow'
import { isAutoScrolling } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { EndQuestions } from '../finish/EndQuestions'
import { FinishUndoDock } from '../finish/FinishUndoDock'
import { useStageEnd } from '../finish/useStageEnd'
import { INSTRUMENT_PALETTE } from '../instrumentPalette'
import { useDrivenRoadbook } from './drivenRoadbook'
import { Instruments, StatusRow } from './Instruments'
import { ExecutionFooter } from './instruments/ExecutionFooter'
import { MissingRoadbook } from './MissingRoadbook'
import { ModeMenu } from './ModeMenu'
import { RoadbookWindow } from './RoadbookWindow'
import { StatusBanners } from './StatusBanners'
import { useCalibration } from './useCalibration'
import { useCourse } from './useCourse'
import { useGpsBanner } from './useGpsBanner'
import { SLOTS, useModeLayout } from './useModeLayout'
import { useOverspeedAlarm } from './useOverspeedAlarm'
import { useReadings } from './useReadings'
import { useShortMessage } from './useShortMessage'
import { useStagePhotos } from './useStagePhotos'
import { useSteady } from './useSteady'

/**
 * One tick serves both the status row's `now` and the photos.
 */
const CLOCK_TICK_MS = 10_000
const NOTICE_SHOWN_MS = 3000
/** A box's height and the gap below it. In lower boxes the figures are cut off. */
const LOWEST_BOX = 58

function follow(): void {
  useExecutionStore.getState().followGps()
  tapFeedback()
}

/** Keeps the boxes that are shown, or follows the car again. */
function toggleFollowing(): void {
  // Read at the press, so the index that gets pinned is the newest one and not that of the last
  // draw.
  const { execution, setProgress } = useExecutionStore.getState()
  const { progress } = execution
  // Following at box 7, a press stores viewIndex 7, and the boxes stay there while the car goes on
  // to 8. The next press stores null, and the top box is the car's again.
  setProgress({ viewIndex: isAutoScrolling(progress) ? progress.currentIndex : null })
  tapFeedback()
}

/** The screen on which a stage is driven. */
export function LiveRoadbook() {
  const leave = useSteady(useGoBack('trips'))
  const isSignedIn = useSignedInUser() !== null
  const roadbook = useDrivenRoadbook()
  const readings = useReadings()
  const course = useCourse(roadbook, readings)
  const layout = useModeLayout(roadbook !== null)
  const finish = useStageEnd({ leadOn: 'replace', remoteTrack: { title: roadbook?.stage?.stageName ?? null } })
  const gpsBanner = useGpsBanner(readings)
  const tick = useNow(CLOCK_TICK_MS)
  const { bottom } = useInsets()
  const progress = useExecutionStore((state) => state.execution.progress)
  // Where the pressed key stands, and at the same time whether the menu is open: null is closed.
  // Only the status row sets it, so without a roadbook the menu can't be opened.
  const [menuAt, setMenuAt] = useState<LayoutRectangle | null>(null)
  // Two ways lead to `calibrate`: the reset of the total in the instruments and a double press on
  // a box's total distance. Its toast is drawn below the footer.
  const { calibrate, toast } = useCalibration()
  const [notice, showNotice] = useShortMessage(NOTICE_SHOWN_MS)
  // The result can be null; then footer and menu get no photo key and no viewfinder is drawn.
  // Without a roadbook the current index is passed as null, so that it isn't taken for a real box.
  const photos = useStagePhotos({
    tick,
    landscape: layout.landscape,
    speedKph: readings.speedKph,
    currentIndex: roadbook && course.currentIndex,
    nextWaypointM: course.navigation?.distanceM ?? null,
    onReturn: showNotice,
  })
  useOverspeedAlarm(course, readings)

  const { items, currentIndex } = course
  const { landscape, wide } = layout
  // Kept within the roadbook: with 10 items a viewIndex of 12 gives 9, and -1 gives 0. An empty
  // roadbook gives 0 as well, because the upper bound is itself kept from going below 0. A
  // viewIndex of 0 counts as set; only null falls back to the car's box.
  const baseIndex = Math.min(Math.max(0, progress.viewIndex ?? currentIndex), Math.max(0, items.length - 1))
  // The end is exclusive. With three slots and the top box 5, boxes 5 to 7 are shown; once the car
  // is at 8, or back at 4, the footer gets its key for returning.
  const isCurrentShown = currentIndex >= baseIndex && currentIndex < baseIndex + SLOTS
  // While nobody is signed in or an end is under way, the banners get null in place of their
  // finish and retry handlers, and the end questions are told as well.
  const canFinish = isSignedIn && !finish.isEnding
  // With 3 of 5 validated the end questions show 3 / 5 and warn of the 2 that are left; with 5 of
  // 5 the warning is dropped.
  const { validated, total } = course.waypoints

  const statusRow = roadbook && (
    <StatusRow course={course} readings={readings} now={tick} landscape={landscape} onPressMore={setMenuAt} />
  )
  // The total is calibrated to the box on top, items[baseIndex]. While the driver browses, that is
  // the box in view and not the one where the car is.
  const instruments = roadbook && (
    <View style={wide ? styles.wideStack : styles.stack} onLayout={layout.onStackLayout}>
      <Instruments
        course={course}
        readings={readings}
        layout={layout}
        gps={gpsBanner}
        onResetTotal={() => calibrate(items[baseIndex])}
      />
    </View>
  )
  // Finishing goes through a question first, whereas a retry calls confirmFinish directly.
  const banners = (
    <StatusBanners
      readings={readings}
      gps={layout.low ? null : gpsBanner}
      missingFinish={course.missingFinish}
      finishIsPending={finish.pending !== null}
      notice={notice}
      onFinish={canFinish ? () => finish.ask('finish') : null}
      onRetry={canFinish ? () => void finish.confirmFinish() : null}
      wide={wide}
      maxHeight={layout.bannersHeight}
    />
  )
  const boxes = roadbook ? (
    // With a key of its own: a view that took the empty page's place would not be measured, and the boxes stay small.
    <View key="boxes" style={styles.area} onLayout={layout.onAreaLayout}>
      <RoadbookWindow
        items={items}
        baseIndex={baseIndex}
        currentIndex={currentIndex}
        boxHeight={layout.boxHeight}
        landscape={landscape}
        wide={wide}
        tablet={layout.tablet}
        onCalibrate={calibrate}
      />
    </View>
  ) : (
    <View style={[styles.area, styles.empty]}>
      <MissingRoadbook />
    </View>
  )
  const footer = (
    <View>
      <ExecutionFooter
        autoScroll={isAutoScrolling(progress)}
        tablet={layout.tablet}
        onReturn={isCurrentShown ? null : follow}
        onToggleAutoScroll={toggleFollowing}
        onExit={leave}
        photo={photos?.button}
        finishM={course.finishM}
      />
      {toast}
    </View>
  )

  // The two layouts are different trees, so a change between wide and narrow mounts the status
  // row, instruments, banners, boxes and footer anew, and what they keep in state of their own is
  // lost. The open menu and the notice are held by this component and survive. The undo dock,
  // menu, viewfinder and end questions stand outside the switch and stay mounted.
  return (
    <AppScreen fullBleed hideAuthButton scroll={false} surfaceColor={INSTRUMENT_PALETTE.page}>
      <StatusBar hidden />
      {wide ? (
        <>
          {statusRow}
          <View style={styles.columns}>
            <View style={[styles.instrumentColumn, layout.tablet && styles.tabletColumn]}>
              {instruments}
              {banners}
            </View>
            <View style={styles.roadbookColumn}>
              {boxes}
              {footer}
            </View>
          </View>
        </>
      ) : (
        <View style={styles.narrow}>
          {statusRow}
          {instruments}
          {banners}
          {boxes}
          {footer}
        </View>
      )}
      <FinishUndoDock end={finish} bottom={bottom} />
      <ModeMenu
        anchor={menuAt}
        finishIsPending={finish.pending !== null}
        onClose={() => setMenuAt(null)}
        onAsk={finish.ask}
        onPhoto={photos?.button.onPress}
      />
      {photos?.viewfinder}
      <EndQuestions
        {...finish.questions}
        stageName={null}
        waypoints={course.waypoints}
        remainingM={course.remainingM}
        canFinish={canFinish}
        facts={(points, passes) => (
          <>
            <InfoRow label="已验证航点" value={`${validated} / ${total}`} />
            <InfoRow label="待补传" value={`${points} 个点 · ${passes} 条过点`} />
            {total > validated && (
              <Text style={styles.warning}>还有 {total - validated} 个航点未验证，结束后无法补记</Text>
            )}
          </>
        )}
      />
    </AppScreen>
  )
}

/**
 * In the wide layout the instrument column takes 22% but no less than its minimum: a width of 1000
 * would give 220, so 256 applies, while 1200 gives 264. The area of the boxes starts from SLOTS *
 * LOWEST_BOX, 174 for three slots, and grows or shrinks from there with the room that is left.
 */
const styles = StyleSheet.create({
  narrow: { flex: 1, gap: 4, paddingHorizontal: 4 },
  stack: { gap: 4 },
  columns: { flex: 1, flexDirection: 'row' },
  // A fifth of the width where that is enough for the figures.
  instrumentColumn: { width: '22%', minWidth: 256, backgroundColor: '#FFFFFF', borderTopWidth: 1.5 },
  tabletColumn: { minWidth: 310 },
  // Room for two rows of figures, whatever the banners have to say.
  wideStack: { flex: 1, minHeight: 110 },
  roadbookColumn: { flex: 1 },
  area: { flexGrow: 1, flexShrink: 1, flexBasis: SLOTS * LOWEST_BOX, overflow: 'hidden' },
  empty: { justifyContent: 'center', padding: 16 },
  warning: { color: palette.warningText, fontSize: 14, lineHeight: 20, fontWeight: '700' },
})
