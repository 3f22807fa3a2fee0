/*
 * Lists a signed-in user's journeys from two sources: the server's answer, with the phone's own
 * records merged in, and the latest journey in the trip store. The latest one gets a card of its
 * own at the top and is taken out of the list below, while the summary line counts the merged list
 * before that removal. A failed request therefore still leaves the phone's journeys on the page,
 * next to the retry notice. Pressing a card leads back into a running journey or to the result of
 * an ended one.
 */
import { router } from 'expo-router'
import { StyleSheet, Text, View } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useQuestion } from '@/ui/loading/useLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { openTab } from '@/ui/screen/openTab'
import { CardRow, EmptyState, PrimaryButton, palette } from '@/ui/screenKit'
import { SettingsPage } from '@/ui/settingsKit'
import { pendingCounts } from '../journey/journeyCounts'
import { journeysOf } from '../openTrips'
import type { ServerJourney } from '../trip/serverJourney'
import { formatKm } from '../trip/tripTexts'
import { useExploreTripStore } from '../tripStore'
import { useOwnTrips } from '../useStoredTrips'
import { useOwnRecords, withOwn } from './ownRecords'

/** Where the user has been along explore routes. */
export const ExploreHistoryScreen = () => (
  <SignedInOnly notice="登录后可以查看走过的路线。">{(user) => <History user={user} />}</SignedInOnly>
)

function History({ user }: { user: SignedInUser }) {
  const loaded = useQuestion(journeysOf(user), '暂时取不到旅程，请稍后重试')
  const { data, error } = loaded
  const isRead = useOwnTrips(user.userId)
  // Stays null until the stored trips are read, and also without a trip, because OwnJourney draws
  // nothing then.
  const own = useExploreTripStore((state) => (state.trip && isRead ? state.journey : null))
  const journeys = withOwn(data ?? [], useOwnRecords(user.userId, own?.clientJourneyId))
  // The same journey may be listed under its server id or its client id, so both are compared;
  // otherwise it would appear twice. Without an own journey nothing is removed.
  const others = journeys.filter(({ id }) => id !== own?.serverId && id !== own?.clientJourneyId)
  // Null data means there is no answer yet, so the invitation to a first walk doesn't flash up
  // during loading.
  const isEmpty = data !== null && others.length === 0 && !own

  return (
    <SettingsPage back="我的" title="探索足迹">
      {data && (journeys.length > 0 || !error) ? <Text style={styles.summary}>{summaryOf(journeys)}</Text> : null}
      {own ? <OwnJourney /> : null}
      {error || !data ? <NotLoaded {...loaded} retryLabel="点击重试" /> : null}
      {others.map((journey) => (
        <JourneyCard
          key={journey.id}
          icon={journey.status === 'active' ? 'navigate-outline' : 'footsteps-outline'}
          title={journey.routeName}
          lines={[`${dayOf(journey)} · ${journey.activityName}`, statusLine(journey)]}
          onPress={() => {
            // An active journey is reopened through its route; a result needs the journey's id,
            // since one route can have several journeys.
            const { id: journeyId, routeId, status } = journey
            if (status === 'active') router.push({ pathname: '/explore-start', params: { routeId } })
            else router.push({ pathname: '/explore-result', params: { journeyId, routeId } })
          }}
        />
      ))}
      {isEmpty && !error ? (
        <EmptyState
          icon="footsteps-outline"
          title="第一段探索，从这里出发"
          body="走过的路线和打卡成绩都会留在这里。"
          action={<PrimaryButton label="去发现路线" onPress={() => openTab('discover')} />}
        />
      ) : null}
      <Text style={styles.note}>展示最近 100 趟旅程；未联网时，最近一趟仍可在本机查看。</Text>
    </SettingsPage>
  )
}

/**
 * Journeys that are not finished add nothing. Two finished ones of 3000 m and 4500 m on the same
 * route count as one route, but as 7500 m.
 */
function summaryOf(journeys: readonly ServerJourney[]): string {
  const finished = journeys.filter(({ status }) => status === 'finished')
  const routes = new Set(finished.map(({ routeId }) => routeId)).size
  const metres = finished.reduce((sum, { distanceM }) => sum + distanceM, 0)
  // Check-ins that are still pending or were turned down are left out; repeated visits to a point
  // count each time.
  const checkins = finished.flatMap((journey) => journey.checkins).filter(({ status }) => status === 'valid').length
  return `走过 ${routes} 条路线 · ${formatKm(metres)} km · ${checkins} 次打卡`
}

const dayOf = ({ startedAt }: ServerJourney) => {
  const day = new Date(startedAt)
  // An unreadable start time gives an empty text, where toLocaleDateString would print "Invalid
  // Date".
  return Number.isNaN(day.getTime()) ? '' : day.toLocaleDateString('zh-CN')
}

/**
 * Every status other than active is described as ended, by its completed flag; a score that is
 * still null reads as 0.
 */
function statusLine({ status, pausedAt, completed, score, fullScore, distanceM }: ServerJourney): string {
  if (status === 'active') return pausedAt ? '已暂停' : '进行中'
  return `${completed ? '已完成' : '未完成'} · ${score ?? 0} / ${fullScore ?? 0} 分 · ${formatKm(distanceM)} km`
}

/**
 * Keyed by the status of the phone's journey, so a new status needs a line here too.
 */
const OWN_LINES = { running: '正在探索 · 回到旅程', paused: '已暂停 · 可以继续', finished: '最近一趟 · 查看成绩' }

/** The phone's own latest journey, also without network. */
function OwnJourney() {
  const trip = useExploreTripStore((state) => state.trip)
  const journey = useExploreTripStore((state) => state.journey)
  if (!trip || !journey) return null
  const isFinished = journey.status === 'finished'
  // What still waits to be sent is added to the status line: with 3 items it ends in "3 条待同步".
  const { total } = pendingCounts(journey)
  // The result page is opened without an id here, which makes it show the phone's own journey, so
  // this also works before the server has given one.
  return (
    <JourneyCard
      icon={isFinished ? 'ribbon-outline' : 'navigate-outline'}
      title={trip.routeName}
      lines={[`${OWN_LINES[journey.status]}${total > 0 ? ` · ${total} 条待同步` : ''}`]}
      onPress={() => router.push(isFinished ? '/explore-result' : '/explore-trip')}
    />
  )
}

interface JourneyCardProps {
  icon: GlyphName
  title: string
  lines: string[]
  onPress: () => void
}

/**
 * Each line's text is also its React key, so the lines of one card must differ from each other.
 */
const JourneyCard = ({ icon, title, lines, onPress }: JourneyCardProps) => (
  <CardRow onPress={onPress}>
    <Glyph name={icon} size={22} color={palette.accent} />
    <View style={styles.texts}>
      <Text numberOfLines={1} style={styles.title}>
        {title}
      </Text>
      {lines.map((line) => (
        <Text key={line} numberOfLines={2} style={styles.line}>
          {line}
        </Text>
      ))}
    </View>
    <Glyph name="chevron-forward" size={16} color={palette.textMuted} />
  </CardRow>
)

const styles = StyleSheet.create({
  summary: { fontSize: 15, lineHeight: 22, fontWeight: '600', color: palette.textSoft },
  texts: { flex: 1, gap: 1 },
  title: { fontSize: 16, lineHeight: 23, fontWeight: '700', color: palette.text },
  line: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
  note: { textAlign: 'center', fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
