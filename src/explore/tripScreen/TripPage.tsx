/*
 * Runs the page of a journey under way. `useLiveTrip` turns trip, journey and user into one live
 * run, which map, roadbook, sheets and check-in layers share; their presses come back as local
 * state (the open sheet, the point to fly to) or as calls to the flow and the trip store. Ending
 * is deferred: a pending finish shows an undo bar and holds back other offers to finish, and only
 * then is the store told and the result page opened.
 */
import { router } from 'expo-router'
import { useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { tripEnds } from '@/execution/finish/confirmedEnd'
import { FinishUndoBar } from '@/execution/finish/FinishUndoBar'
import type { FinishNote } from '@/execution/finish/finishRules'
import { useDeferredFinish } from '@/execution/finish/useDeferredFinish'
import { isAppActive, onAppStateChange } from '@/platform/appState'
import { now } from '@/platform/clock'
import { keepAwake } from '@/platform/screen/keepAwake'
import type { SignedInUser } from '@/session/authSession'
import { tapFeedback } from '@/ui/cues'
import { useCarTimes } from '@/ui/screen/inCar'
import { useInsets } from '@/ui/screen/insets'
import { palette } from '@/ui/screenKit'
import { isKeptOut } from '../journey/journeyCounts'
import type { LocalJourney } from '../journey/localJourney'
import { useOpenElsewhere } from '../openTrips'
import type { ExploreTrip, Position, TripPoint } from '../trip/exploreTrip'
import { roadbookFollowKey } from '../trip/routeLine'
import { useExploreTripStore } from '../tripStore'
import { BottomBar, PausedBar, ProgressStrip } from './bars'
import { FlowLayers } from './FlowLayers'
import { gapNotice } from './liveTrip'
import { MapPane } from './MapPane'
import { rowStates } from './roadbook/rowState'
import { passedUpTo, TripRoadbook, type TripRoadbookProps } from './roadbook/TripRoadbook'
import { type OpenSheet, TripSheets } from './TripSheets'
import { useCheckinFlow } from './useCheckinFlow'
import { type LiveRun, useLiveTrip } from './useLiveTrip'
import { useNotice } from './useNotice'
import { usePrompts } from './usePrompts'
import { useRefusedCheckins } from './useRefusedCheckins'

/** The height of what floats above the lower bar, with its distance. */
const FLOATING_HEIGHT = 68
/**
 * The map's part of the height below the top inset, by layout. Held sideways, the page divides its
 * width by flex instead.
 */
const MAP_SHARE = { map: 0.7, half: 0.46, book: 0.28 }

interface TripPageProps {
  trip: ExploreTrip
  journey: LocalJourney
  user: SignedInUser
}

/** The journey that is under way, with its map above or beside its roadbook. */
export function TripPage({ trip, journey, user }: TripPageProps) {
  const insets = useInsets()
  const times = useCarTimes()
  const window = useWindowDimensions()
  const isLandscape = window.width > window.height
  const layout = useExploreTripStore((state) => state.layout)
  const live = useLiveTrip(trip, journey, user)
  const [notice, setNotice] = useNotice()
  const [sheet, setSheet] = useState<OpenSheet | null>(null)
  // Null until a point is first asked for; afterwards it keeps the last request.
  const [flyTo, setFlyTo] = useState<{ point: Position; nonce: number } | null>(null)
  const flow = useCheckinFlow(trip)
  // `pending` is non-null while the finish can still be undone. Map, sheets and prompts are all
  // told of it.
  const ending = useFinish(journey.clientJourneyId)
  const isPaused = journey.status === 'paused'
  const openElsewhere = useOpenElsewhere(isKeptOut(journey))

  // Held while the page is mounted, during a pause too. What `keepAwake` returns serves as the
  // effect's cleanup.
  useEffect(() => keepAwake('ranvik-explore-trip'), [])
  useTracking(journey.status === 'running', setNotice)
  useRefusedCheckins(journey.checkins, trip, setNotice)
  usePrompts(live, flow, ending.pending !== null)

  // Pauses or resumes, whichever applies. It serves the lower bar, the paused bar and the sheets
  // alike. Pausing returns at once; resuming is awaited, since it may be refused.
  const togglePause = async () => {
    tapFeedback()
    const { pause, resume } = useExploreTripStore.getState()
    if (!isPaused) return pause()
    const refusal = await resume()
    // Read again from the store: the `journey` of this closure is the one from before `resume`.
    const { journey: after } = useExploreTripStore.getState()
    // Without network there is nothing to tell: that says nothing of the trip.
    const trouble = refusal ?? (after?.syncIssue === 'server' ? after.lastError : null)
    // A refusal comes before a server error, and with neither the user is told nothing.
    if (trouble) setNotice(trouble)
  }
  // The time as nonce makes a second press on the same row a new request. Both callbacks keep
  // their identity, which the memoized map relies on for `onPressPoint`.
  const showOnMap = useCallback((point: Position) => setFlyTo({ point, nonce: now() }), [])
  const showDetail = useCallback((point: TripPoint) => setSheet({ kind: 'detail', point }), [])

  const topInset = isLandscape ? 0 : insets.top
  // The inset is taken off before the share and added afterwards, so the map reaches under the
  // status bar without losing visible height. For a window of 844, an inset of 47 and 'half': 797
  // × 0.46 rounds to 367, plus 47 gives 414.
  const mapHeight = Math.round((window.height - topInset) * MAP_SHARE[layout]) + topInset

  // The undo bar and the paused bar float in the same spot. A pending finish goes first, even in a
  // paused journey, and the roadbook gets `coveredBelow` for either.
  return (
    <View style={styles.page}>
      {/* The same views however the phone is turned: map and list stay as the user has left them. */}
      <View
        style={[styles.fill, isLandscape && [styles.sides, { paddingLeft: insets.left, paddingRight: insets.right }]]}
      >
        <View style={isLandscape ? styles.mapSide : { height: mapHeight }}>
          <MapPane
            live={live}
            accessToken={user.accessToken}
            topInset={insets.top}
            height={isLandscape ? window.height : mapHeight}
            flyTo={flyTo}
            notice={notice}
            openElsewhere={openElsewhere}
            isEnding={ending.pending !== null}
            onPressPoint={showDetail}
            onMore={(anchor) => setSheet({ kind: 'menu', anchor })}
            onFinish={() => setSheet({ kind: 'zone' })}
          />
        </View>
        <View style={isLandscape ? [styles.bookSide, { paddingTop: insets.top }] : styles.fill}>
          <ProgressStrip progress={live.progress} />
          <Roadbook
            live={live}
            compact={layout === 'map'}
            coveredBelow={isPaused || ending.pending ? FLOATING_HEIGHT * times : 0}
            onPressRow={showOnMap}
            onPressDetail={showDetail}
          />
          <BottomBar
            paused={isPaused}
            bottomInset={insets.bottom}
            onPause={togglePause}
            onPhoto={flow.takePhoto}
            onStations={() => setSheet({ kind: 'stations' })}
          />
        </View>
      </View>
      <View style={[styles.floating, { bottom: insets.bottom + 76 * times }]}>
        {ending.pending ? (
          <FinishUndoBar deadline={ending.pending.deadline} onUndo={ending.undo} />
        ) : isPaused && journey.pausedAt !== null ? (
          <PausedBar routeName={trip.routeName} pausedMs={live.now - journey.pausedAt} onResume={togglePause} />
        ) : null}
      </View>
      <TripSheets
        sheet={sheet}
        live={live}
        isEnding={ending.pending !== null}
        onOpen={setSheet}
        onShow={showOnMap}
        onCheckin={flow.prompt}
        onDoTask={flow.doTask}
        onPause={togglePause}
        onFinish={ending.schedule}
      />
      <FlowLayers flow={flow} live={live} landscape={isLandscape} />
    </View>
  )
}

type RoadbookLooks = Pick<TripRoadbookProps, 'compact' | 'coveredBelow' | 'onPressRow' | 'onPressDetail'>

function Roadbook({ live, ...looks }: RoadbookLooks & { live: LiveRun }) {
  const { trip, journey, done, next, shownAlongM, location } = live
  // Memoized on the check-ins and `done` alone, so the clock's renders reuse the same row states.
  const rowState = useMemo(() => rowStates({ checkins: journey.checkins }, done), [journey.checkins, done])
  return (
    <View style={styles.fill}>
      <TripRoadbook
        {...looks}
        points={trip.points}
        arrowStyle={trip.arrowStyle}
        currentKey={next?.pointKey ?? null}
        followKey={roadbookFollowKey(trip.points, shownAlongM, location?.offsetM ?? null)}
        passedM={passedUpTo(trip.points, shownAlongM)}
        rowState={rowState}
      />
    </View>
  )
}

/** Ends this journey, at the moment of the press, and no other one that may have begun since. */
function useFinish(clientJourneyId: string) {
  // The time of the press, kept from `schedule` until `end` runs. A ref will do, as nothing is
  // drawn from it.
  const askedAt = useRef(0)
  // Runs once the deferral is over. It reads the store anew, because the journey may have changed
  // since the press.
  const end = (note: FinishNote | null, { unmounted }: { unmounted: boolean }) => {
    const { journey, finish } = useExploreTripStore.getState()
    // Nothing is stored and no page is opened if another journey has taken the place of this one
    // or it has already finished.
    if (journey?.clientJourneyId !== clientJourneyId || journey.status === 'finished') return
    // The order of the spread matters: the note overrides the defaults, and a null note adds
    // nothing, but id and time come last and can't be overridden. Pressed at 1000 and carried out
    // at 6000, the journey still ends at 1000.
    const stored = finish({ early: false, reason: null, ...note, clientJourneyId, at: askedAt.current })
    // If the page is gone, the user is elsewhere and mustn't be pulled away. `replace` keeps the
    // back gesture from leading to the ended trip.
    if (!unmounted) router.replace('/explore-result')
    return stored
  }
  // The inner `schedule` is kept out of `rest`, so callers can't start a finish without its time
  // being noted.
  const { schedule, ...rest } = useDeferredFinish(end, { ends: tripEnds, run: clientJourneyId })
  return {
    ...rest,
    schedule(early: boolean) {
      askedAt.current = now()
      schedule({ early, reason: null })
    },
  }
}

/** A journey without the app in front has no track; whoever comes back is told. */
function useTracking(isRunning: boolean, onNotice: (text: string) => void) {
  useEffect(() => {
    // Asked on mount and whenever the journey starts running, and then only with the app in front.
    if (isRunning && isAppActive()) void useExploreTripStore.getState().startTracking()
  }, [isRunning])

  // When the app went to the background; null while no absence is open.
  const leftAt = useRef<number | null>(null)
  // An effect event, so the listener below can be registered once and still see the current
  // `isRunning` and `onNotice`.
  const follow = useEffectEvent((state: string) => {
    if (state === 'background') leftAt.current = now()
    // States other than 'background' and 'active' change nothing, so `leftAt` survives them.
    if (state !== 'active') return
    const text = leftAt.current === null ? null : gapNotice(now() - leftAt.current)
    // Cleared before anything else happens, or the next 'active' without a stay in the background
    // would report the same gap again.
    leftAt.current = null
    if (text && isRunning) onNotice(text)
    // Sent on each return to the front, whether the journey is running or paused.
    void useExploreTripStore.getState().flush()
  })
  useEffect(() => onAppStateChange((state) => follow(state)), [])
}

/**
 * Sideways, map and book share the width 1.15 to 1, but the book keeps at least 320. Of 844 it
 * gets about 393; of 667 it would get 310, so it takes 320 and the map 347.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: palette.bg },
  fill: { flex: 1 },
  sides: { flexDirection: 'row' },
  mapSide: { flex: 1.15 },
  bookSide: { flex: 1, minWidth: 320 },
  floating: {
    position: 'absolute',
    left: 10,
    right: 10,
    alignSelf: 'center',
    maxWidth: 520,
    marginHorizontal: 'auto',
    pointerEvents: 'box-none',
  },
})
