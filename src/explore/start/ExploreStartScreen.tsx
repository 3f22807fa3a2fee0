/*
 * Loads a route's trip, shows what it asks for and how ready the phone is, and leads on to the
 * approach page. Control runs from the button through `useSetOff`, which opens the scope sheet
 * when it is ready, and from there with the chosen scope to the next page. A journey already under
 * way on this route skips all of that and goes straight back to the trip. The trip's data come
 * from `useTrip`, the phone's own journey from the trip store, and the button's label and state
 * are derived from both.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { RECORDS_IN_FRONT_ONLY } from '@/consent/permissions/permissionCopy'
import { now } from '@/platform/clock'
import type { SignedInUser } from '@/session/authSession'
import { openBatterySettings } from '@/stage/precheck/batteryCheck'
import { FactGrid } from '@/ui/detailKit'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, EmptyState, PrimaryButton, palette, SectionLabel } from '@/ui/screenKit'
import { ListGroup } from '@/ui/settingsKit'
import { TripMap } from '../map/TripMap'
import type { ExploreTrip } from '../trip/exploreTrip'
import { targetsOf } from '../trip/targets'
import { formatKm } from '../trip/tripTexts'
import type { UploadScope } from '../trip/uploadScope'
import { useExploreTripStore } from '../tripStore'
import { CheckRow } from './CheckRow'
import { bookingRow, isMapComplete, mapRow, openingRow, plannedDurationText, roadbookRow } from './checkTexts'
import { UploadScopeSheet } from './UploadScopeSheet'
import { useSetOff } from './useSetOff'
import { mendLocation, useStartChecks } from './useStartChecks'
import { type LoadedTrip, useTrip } from './useTrip'
import { useTripPacks } from './useTripPacks'

/** Before one sets off: what the route asks for, whether the phone is ready, and the map to take along. */
export const ExploreStartScreen = ({ routeId }: { routeId?: string }) => (
  <SignedInOnly notice="登录后才能出发。">
    {(user) =>
      routeId ? (
        <LoadedRoute routeId={routeId} user={user} />
      ) : (
        <Frame title="出发前">
          <EmptyState icon="trail-sign-outline" title="没有指定路线。" body="从活动页选一条路线，再点「出发」。" />
        </Frame>
      )
    }
  </SignedInOnly>
)

/**
 * Data win over whatever else `useTrip` reports, so a copy at hand is shown even if asking again
 * has failed. `NotLoaded` gets the rest, be it waiting or an error.
 */
function LoadedRoute({ routeId, user }: { routeId: string; user: SignedInUser }) {
  const loaded = useTrip(routeId, user)
  if (loaded.data) return <StartPage {...loaded.data} user={user} />
  return (
    <Frame title="出发前">
      <NotLoaded {...loaded} />
    </Frame>
  )
}

interface FrameProps {
  title: string
  children: React.ReactNode
  /**
   * Held outside the children, so the page can pass its button and the texts that explain it
   * together.
   */
  footer?: React.ReactNode
}

const Frame = ({ title, children, footer }: FrameProps) => (
  <AppScreen compactTop compactBottom hideAuthButton footer={footer}>
    <PageTopBar title={title} home="discover" />
    {children}
  </AppScreen>
)

interface StartPageProps extends LoadedTrip {
  user: SignedInUser
}

/**
 * `isAwaited` may be left out by the loader and then counts as false: nothing is waited for.
 */
function StartPage({ trip, isOffline, isStored, isAwaited = false, user }: StartPageProps) {
  const lastScope = useExploreTripStore((state) => state.lastUploadScope)
  const [isChoosingScope, setChoosingScope] = useState(false)
  const { completion, partySize, activeJourney } = trip
  // True only for this very route. A journey on another route leaves the button at starting, and
  // it is `useSetOff` that has to deal with it.
  const isUnderWay = useExploreTripStore(
    ({ journey }) => journey?.routeId === trip.routeId && journey.status !== 'finished',
  )
  // The server may not know yet that the journey has ended.
  const endedId = useExploreTripStore(({ journey }) => (journey?.status === 'finished' ? journey.serverId : null))
  // Drops the server's active journey if it is the one that this phone has just finished. With
  // `serverId` "a" finished here and "a" still active there, this is null and the button offers a
  // new start instead of going on.
  const openJourney = activeJourney?.status === 'active' && activeJourney.id !== endedId ? activeJourney : null
  // `canStart` concerns new journeys; one that is already running, here or by the server's word,
  // can be gone back to even when it is false.
  const mayStart = trip.canStart || isUnderWay || openJourney !== null
  // Parts that don't apply become false or undefined and are filtered out before joining. A party
  // of 3 adds 同行 3 人; a party of 1 or null adds nothing.
  const about = [trip.activityName, trip.canStart && '已通过', (partySize ?? 0) > 1 && `同行 ${partySize} 人`]

  // The sheet opens only through `onReady`, so whatever `useSetOff` has to ask or send comes
  // before the choice of scope.
  const { setOff, waitsFor } = useSetOff({ trip, openJourney, user, onReady: () => setChoosingScope(true) })
  // One value both disables the button and tells why. What `useSetOff` waits for goes first; the
  // unanswered server counts only for a new start, since going back to a running journey needs no
  // confirmation.
  const waiting = waitsFor ?? (isAwaited && !isUnderWay ? '信号弱，正在联网确认，稍等一下再出发…' : null)

  function approach(scope: UploadScope) {
    // The second tap of a double tap, on a sheet that is closing.
    if (!isChoosingScope) return
    setChoosingScope(false)
    // The scope travels as a parameter and isn't stored here, so the remembered last choice stays
    // as it was until the journey really begins.
    router.push({ pathname: '/explore-approach', params: { routeId: trip.routeId, scope } })
  }

  // With `mayStart` false the reason for the block is shown and the waiting text is left out, so
  // the two never stand together. The sheet lies beside the frame, not within its scrolled
  // content.
  return (
    <>
      <Frame
        title={trip.routeName}
        footer={
          <>
            {mayStart ? null : <Text style={styles.blocked}>{trip.startBlockReason ?? '现在还不能出发'}</Text>}
            {mayStart && waiting ? <Text style={styles.waiting}>{waiting}</Text> : null}
            <PrimaryButton
              label={isUnderWay ? '回到这段旅程' : openJourney ? '接着走这段旅程' : '开始这段旅程'}
              icon="flag"
              disabled={!mayStart || waiting !== null}
              onPress={() => (isUnderWay ? router.push('/explore-trip') : void setOff())}
            />
          </>
        }
      >
        <Text style={styles.about}>{about.filter(Boolean).join(' · ')}</Text>
        <View>
          <TripMap thumbnail trip={trip} accessToken={user.accessToken} style={styles.map} />
          <FactGrid
            items={[
              { label: '里程', value: `${formatKm(trip.distanceM)} km` },
              { label: '不含停留', value: plannedDurationText(trip.estimatedDurationMinutes) },
              { label: '打卡点', value: `${targetsOf(trip).length} 个` },
              { label: '满分', value: `${completion.fullScore} 分` },
            ]}
          />
        </View>
        {isOffline ? <Text style={styles.note}>正在使用上次下载的路书，联网后会补传这段旅程。</Text> : null}
        <SectionLabel>出发前检查</SectionLabel>
        <Checks trip={trip} isOffline={isOffline} isStored={isStored} user={user} />
        <SectionLabel>怎样算完成</SectionLabel>
        <Text style={styles.text}>{completion.text}</Text>
        {completion.ranked ? <Text style={styles.note}>完成后按得分排名次，同分时用时短的在前。</Text> : null}
      </Frame>
      <UploadScopeSheet
        visible={isChoosingScope}
        last={lastScope}
        minimum={trip.minUploadScope}
        onCancel={() => setChoosingScope(false)}
        onContinue={approach}
      />
    </>
  )
}

/**
 * The two flags are separate: `isOffline` says where the trip on the page came from, and
 * `isStored` goes to the roadbook's row alone.
 */
interface ChecksProps {
  trip: ExploreTrip
  isOffline: boolean
  isStored: boolean
  user: SignedInUser
}

function Checks({ trip, isOffline, isStored, user }: ChecksProps) {
  // Both are missing until their check has answered. The rows then show the warning tone with
  // 检查中…, and offer no button.
  const { location, battery } = useStartChecks()
  const packs = useTripPacks(trip, user.accessToken, isOffline)
  // A download makes sense only once the state of the map is known, the route isn't too long for
  // one, and something is still missing.
  const mayDownload = packs.map !== null && packs.map !== 'tooLong' && !isMapComplete(packs.map)
  // In the map's row `action` comes after the spread and would win over one from `mapRow`. It
  // disappears during a download, which keeps a second tap from starting another. The battery's
  // hint always ends with the same sentence; the advice about the settings goes before it only
  // when `optimized` is set.
  return (
    <ListGroup>
      <CheckRow label="路书" {...roadbookRow({ ...packs, isOffline, isStored })} />
      <CheckRow
        label="离线地图（可选）"
        {...mapRow(packs.map, packs.isDownloading, packs.result)}
        action={mayDownload && !packs.isDownloading ? { label: '下载', onPress: packs.downloadMap } : null}
      />
      <CheckRow
        label="定位"
        tone={location?.tone ?? 'warn'}
        value={location?.value ?? '检查中…'}
        action={location?.fix ? { label: '去打开', onPress: () => void mendLocation(location) } : null}
      />
      <CheckRow
        label="电量 / 后台运行"
        tone={battery?.tone ?? 'warn'}
        value={battery?.value ?? '检查中…'}
        hint={`${battery?.optimized ? '在系统设置里把Ranvik的耗电设成「不受限制」。' : ''}${RECORDS_IN_FRONT_ONLY}`}
        action={battery?.optimized ? { label: '去设置', onPress: () => void openBatterySettings() } : null}
      />
      <CheckRow label="今天开放" {...openingRow(trip.points, new Date(now()))} />
      <CheckRow label="预约" {...bookingRow(trip.points)} />
    </ListGroup>
  )
}

/**
 * The footer's two texts share their size and differ in colour, so a block stands out from a mere
 * wait.
 */
const styles = StyleSheet.create({
  about: { textAlign: 'center', fontSize: 13, lineHeight: 19, color: palette.textMuted },
  map: { height: 190, borderRadius: 16 },
  text: { fontSize: 14.5, lineHeight: 23, color: palette.textSoft },
  note: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
  waiting: { textAlign: 'center', fontSize: 13.5, lineHeight: 19, color: palette.textMuted },
  blocked: { textAlign: 'center', fontSize: 13.5, lineHeight: 19, color: palette.warningText },
})
