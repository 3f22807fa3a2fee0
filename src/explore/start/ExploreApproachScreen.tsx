/*
 * Leads the user to the start of a prepared route and swaps the panel once they are close enough.
 * The signed-in user and the stored trip are settled first, then the live position drives
 * everything else: the distance, the arrival, the planned way and what the map frames. The page
 * never writes the trip itself; setting off goes through `useBegin`, whose `begin` is reached from
 * the arrived panel or, after a question, from anywhere.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { useShallow } from 'zustand/react/shallow'
import { keepAwake } from '@/platform/screen/keepAwake'
import { oneOf } from '@/server/readers'
import type { SignedInUser } from '@/session/authSession'
import { StartLocationSheet } from '@/stage/startLocation/StartLocationSheet'
import { waypointPassedFeedback } from '@/ui/cues'
import { appAlert } from '@/ui/dialogs/dialogs'
import { Glyph } from '@/ui/Glyph'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { useGoBack } from '@/ui/screen/goBack'
import { useInsets } from '@/ui/screen/insets'
import { openTab } from '@/ui/screen/openTab'
import { useIsLying } from '@/ui/screen/useIsLying'
import { AppScreen, CARD, EmptyState, PrimaryButton, palette } from '@/ui/screenKit'
import { useGuidePath } from '../location/useGuidePath'
import { useLiveHere } from '../location/useLiveHere'
import { TripMap } from '../map/TripMap'
import { approxDistanceM } from '../trip/distance'
import type { ExploreTrip, Position } from '../trip/exploreTrip'
import { START_RADIUS_M, startOf } from '../trip/targets'
import { UPLOAD_SCOPES, type UploadScope } from '../trip/uploadScope'
import { useExploreTripStore } from '../tripStore'
import { useOwnTrips } from '../useStoredTrips'
import { ApproachPanel, ArrivedPanel } from './approachPanels'
import { UploadScopeSheet } from './UploadScopeSheet'
import { useBegin } from './useBegin'

interface ExploreApproachScreenProps {
  routeId?: string
  /**
   * Comes as plain text from the page's parameters, so it passes through `oneOf` before the code
   * below treats it as an UploadScope.
   */
  scope?: string
}

/** From where one is to the start of the route. Nothing is timed or recorded yet. */
export const ExploreApproachScreen = ({ routeId = '', scope }: ExploreApproachScreenProps) => (
  <SignedInOnly notice="登录后才能出发。">
    {(user) => <Stored routeId={routeId} scope={oneOf(scope, UPLOAD_SCOPES, 'full')} user={user} />}
  </SignedInOnly>
)

function Stored({ routeId, scope, user }: { routeId: string; scope: UploadScope; user: SignedInUser }) {
  // Until the stored trips are read a missing one proves nothing, so the page stays blank instead
  // of saying that the route can't be found.
  const isRead = useOwnTrips(user.userId)
  const trip = useExploreTripStore((state) => state.prepared[routeId])
  // The same one for as long as it says the same: the route is asked for anew, and the map stays as the user has left it.
  const start = useExploreTripStore(useShallow(({ prepared: { [routeId]: latest } }) => latest && startOf(latest)))
  if (!isRead) return <AppScreen hideAuthButton />
  if (trip && start) return <Approach trip={trip} start={start} scope={scope} user={user} />
  return (
    <AppScreen hideAuthButton>
      <EmptyState
        icon="trail-sign-outline"
        title="找不到这条路线"
        body="路线数据不在手机上了，回到路线详情重新点「出发」。"
        action={<PrimaryButton label="回到发现页" icon="compass-outline" onPress={() => openTab('discover')} />}
      />
    </AppScreen>
  )
}

/**
 * Both the trip and its start are certain to be there: `Stored` renders this only when it has
 * found them.
 */
interface ApproachProps {
  trip: ExploreTrip
  start: Position & { name: string }
  scope: UploadScope
  user: SignedInUser
}

/**
 * The scope from the parameters is renamed because `useBegin` hands back a scope of its own, and
 * that one is what the arrived panel shows.
 */
function Approach({ trip, start, scope: chosenScope, user }: ApproachProps) {
  const goBack = useGoBack('discover')
  const { top } = useInsets()
  const isBeside = useIsLying()
  const here = useLiveHere()
  // The trip's mode is only the first value; after that the user's choice in the panel holds, and
  // a changed mode goes into the next plan.
  const [mode, setMode] = useState(trip.planMode)
  const [isNavigating, setNavigating] = useState(false)
  // Null as long as there is no position, which keeps "not known" apart from a distance of 0 m.
  const distanceM = here && approxDistanceM(start, here)
  // Worked out anew on every render and not latched: who walks out of the radius again gets the
  // approach panel back. Without a position nobody has arrived.
  const hasArrived = distanceM !== null && distanceM <= START_RADIUS_M
  // A way is asked for only between the first position and the arrival, as neither end is of use
  // outside of that.
  const { drawn: plan, loading } = useGuidePath({
    accessToken: user.accessToken,
    from: here,
    to: start,
    mode,
    enabled: distanceM !== null && !hasArrived,
  })

  // The arrow passes on what `keepAwake` returns, which React takes as the effect's cleanup when
  // the page closes.
  useEffect(() => keepAwake('ranvik-explore-approach'), [])
  // Runs when the value flips and not at each new position, so that standing at the start gives
  // one cue. Coming back after having left gives another.
  useEffect(() => {
    if (hasArrived) waypointPassedFeedback()
  }, [hasArrived])

  // Lets the memo below read the newest position without depending on it. With `here` among its
  // dependencies, `fitTo` would be a new array at every step and the map would be asked to frame
  // again and again.
  const latest = useRef(here)
  latest.current = here
  const isLocated = here !== null
  const way = plan?.line
  // Frames the start alone after the arrival or without a position; otherwise the whole way plus
  // the user. A way of 40 places gives 41 positions, while an empty or missing one gives two, the
  // start and the user.
  const fitTo = useMemo(() => {
    const from = isLocated && latest.current
    if (hasArrived || !from) return [start]
    return [...(way?.length ? way : [start]), from]
  }, [hasArrived, isLocated, way, start])

  const { begin, isAsking, scope, scopeSheet } = useBegin(trip, chosenScope, user)
  // Only the second button calls `begin`; the question stands in between because the route's start
  // is skipped.
  const beginHere = () =>
    appAlert('从这里直接开始？', '不经过起点，路书会从离你最近的点算起。', [
      { text: '再想想', style: 'cancel' },
      { text: '开始', onPress: begin },
    ])

  // The map gets either the planned line or, while there is no plan, the start as its
  // `backToRoute`; after the arrival it gets neither.
  return (
    <View style={[styles.page, isBeside && styles.beside]}>
      <View style={styles.fill}>
        <TripMap
          trip={trip}
          accessToken={user.accessToken}
          here={here}
          guidePath={hasArrived ? null : way}
          backToRoute={hasArrived || plan ? null : start}
          fitTo={fitTo}
          style={styles.fill}
        />
        <Pressable role="button" aria-label="返回" onPress={goBack} style={[styles.back, { top: top + 10 }]}>
          <Glyph name="chevron-back" size={20} color={palette.text} />
          <Text numberOfLines={1} style={styles.backLabel}>
            {trip.routeName}
          </Text>
        </Pressable>
      </View>
      {hasArrived ? (
        <ArrivedPanel
          trip={trip}
          start={start}
          scope={scope}
          here={here}
          distanceM={distanceM}
          isAsking={isAsking}
          onStart={begin}
        />
      ) : (
        <ApproachPanel
          startName={start.name}
          distanceM={distanceM}
          plan={plan}
          isPlanning={loading}
          mode={mode}
          onMode={setMode}
          isAsking={isAsking}
          onNavigate={() => setNavigating(true)}
          onStartHere={beginHere}
        />
      )}
      <StartLocationSheet
        visible={isNavigating}
        onClose={() => setNavigating(false)}
        location={{ name: start.name, address: null, lat: start.lat, lng: start.lng }}
        stageName={trip.routeName}
      />
      <UploadScopeSheet {...scopeSheet} />
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: palette.bg },
  beside: { flexDirection: 'row' },
  fill: { flex: 1 },
  back: {
    position: 'absolute',
    left: 12,
    maxWidth: '70%',
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingLeft: 10,
    paddingRight: 16,
    borderRadius: 22,
    ...CARD,
  },
  backLabel: { flexShrink: 1, fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.text },
})
