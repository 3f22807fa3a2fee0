/*
 * Shows one explore activity: a scrolled body with its description, facts and routes, and a bar
 * for registering. The activity is loaded by its id, and `useRegistrationChange` stands between
 * the loaded record and the page, so that what the bar reports through `onChanged` can reach both
 * body and bar. `ActivityPage` reports where its routes begin and the bar can ask to scroll there;
 * the two meet only in the refs of the screen. When loading fails, routes of the activity that are
 * stored on the phone are offered instead.
 */
import { router } from 'expo-router'
import { useRef } from 'react'
import { type ScrollView, StyleSheet, Text, View } from 'react-native'
import { compactSpan, formatDistanceM, formatDuration } from '@/events/eventFormats'
import { raceTiming } from '@/events/eventGroups'
import { RegistrationActionBar } from '@/events/registration/RegistrationActionBar'
import { type Registration, registrationMoments } from '@/events/registration/registration'
import { useRegistrationChange } from '@/events/registration/useRegistrationChange'
import type { ExploreActivityDetail } from '@/explore/catalogue/activityRecords'
import { fetchExploreActivity } from '@/explore/catalogue/catalogueApi'
import { useStoredTrips } from '@/explore/useStoredTrips'
import { now } from '@/platform/clock'
import { useSignedInUser } from '@/session/signedInUser'
import { HostEventInvitation } from '@/support/contact/hostEventEntries'
import {
  Banner,
  DetailBody,
  DetailHero,
  DetailSection,
  DetailTitle,
  detailStyles,
  FactGrid,
  TagRow,
} from '@/ui/detailKit'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { useGoBack } from '@/ui/screen/goBack'
import { usePageInsets } from '@/ui/screen/insets'
import { openTab } from '@/ui/screen/openTab'
import { SecondaryButton } from '@/ui/screenKit'
import { ActivityRouteRow } from './ActivityRouteRow'
import { activityBanner, activityPlace, takingPart } from './activityTexts'

/** What an activity is about, and its routes. `invite` is the code that led here. */
export function ExploreActivityScreen({ activityId, invite }: { activityId?: string; invite?: string }) {
  const goBack = useGoBack('discover')
  const user = useSignedInUser()
  // The key carries the id, so that another activity is a question of its own. Without an id it is
  // null, and the page says that no activity was named instead of showing a loading state. The
  // token goes along when somebody is signed in, and the record that comes back has a field for
  // the registration.
  const loaded = useLoaded(
    activityId ? `explore-activity ${activityId}` : null,
    () => fetchExploreActivity(activityId ?? '', user?.accessToken),
    '加载失败，请稍后重试。',
    { moments: registrationMoments },
  )
  // The page draws `shown` and not the loaded data itself. Anything new on this screen that
  // depends on the registration has to read it from here as well.
  const { shown: activity, onChanged } = useRegistrationChange(loaded)
  const { top } = usePageInsets()
  const scroll = useRef<ScrollView>(null)
  // A ref and not state, since the number is needed only at the moment of a tap and a new layout
  // should not cause another render. `onLayout` measures against the parent view, so a view
  // wrapped round the content of `ActivityPage` would make this relative to that view and the
  // scroll would stop at the wrong place.
  const routesY = useRef(0)
  // The inset is taken off so that the heading of the routes does not end up under the top edge:
  // with the routes at 900 and an inset of 50 the page scrolls to 850.
  const showRoutes = () => scroll.current?.scrollTo({ y: routesY.current - top })
  // The bar stands outside the body and comes only once there is an activity to register for.
  // Stored routes appear only after an error, not while the page is still loading.
  return (
    <View style={detailStyles.root}>
      <DetailBody scroll={scroll}>
        <DetailHero imageUrl={activity?.coverUrl} onBack={goBack} />
        {activity ? (
          <ActivityPage
            activity={activity}
            onRoutesAt={(y) => {
              routesY.current = y
            }}
          />
        ) : activityId ? (
          <View style={styles.failed}>
            <NotLoaded {...loaded} />
            {loaded.error ? <StoredRoutes activityId={activityId} /> : null}
          </View>
        ) : (
          <Text style={detailStyles.error}>没有指定活动。</Text>
        )}
      </DetailBody>
      {activity ? (
        <TakingPart activity={activity} invite={invite} onChanged={onChanged} onShowRoutes={showRoutes} />
      ) : null}
    </View>
  )
}

/** Without network the routes on the phone are still there. */
function StoredRoutes({ activityId }: { activityId?: string }) {
  // The store may hold trips of other activities too. When none belongs to this one the result is
  // an empty array, which draws nothing below the error.
  const trips = useStoredTrips().filter((trip) => trip.activityId === activityId)
  // Leads to the start page with the route id alone and not by way of the route's detail page.
  return trips.map(({ routeId, routeName }) => (
    <SecondaryButton
      key={routeId}
      label={`「${routeName}」已存到手机，去出发`}
      icon="download-outline"
      onPress={() => router.push({ pathname: '/explore-start', params: { routeId } })}
    />
  ))
}

interface TakingPartProps {
  activity: ExploreActivityDetail
  invite?: string
  onChanged: (registration: Registration | null) => void
  onShowRoutes: () => void
}

function TakingPart({ activity, invite, onChanged, onShowRoutes }: TakingPartProps) {
  const { id, name, startTime, endTime, participantLimit, activityType, transportLabel, registration } = activity
  // Without a limit the second entry is falsy and drops out; a limit of 20 gives 限 20 人. If both
  // facts are missing the subtitle becomes null and not an empty text.
  const facts = [compactSpan(startTime, endTime), participantLimit && `限 ${participantLimit} 人`]
  // `page` names this very screen with its parameters, and the invite is among them only when
  // there is one. An activity counts as self-drive by its type or by the word 自驾 in its transport
  // label, so either is enough. Without routes no `onShowRoutes` is passed, because `routesY`
  // would still be 0 and there would be nothing to scroll to.
  return (
    <RegistrationActionBar
      kind="explore"
      targetId={id}
      title={name}
      subtitle={facts.filter(Boolean).join(' · ') || null}
      selfDrive={activityType === 'self_drive' || transportLabel.includes('自驾')}
      inviteCode={invite}
      registration={registration}
      page={{ pathname: '/explore-activity', params: invite ? { activityId: id, invite } : { activityId: id } }}
      fallback={takingPart(activity, raceTiming(activity, now()))}
      onChanged={onChanged}
      onOpenTrip={() => openTab('trips')}
      onShowRoutes={activity.routes.length > 0 ? onShowRoutes : undefined}
    />
  )
}

interface ActivityPageProps {
  activity: ExploreActivityDetail
  /** Tells where on the page the routes begin. */
  onRoutesAt: (y: number) => void
}

function ActivityPage({ activity, onRoutesAt }: ActivityPageProps) {
  // Worked out from the clock at each render, by the same `raceTiming` that `TakingPart` uses for
  // its fallback, so that banner and bar go by the same rule.
  const banner = activityBanner(activity, raceTiming(activity, now()))
  const { audienceTags, bestSeason, bestTimeText, transportLabel, routes } = activity
  // Each line appears only when its source has a text. `bestTimeText` goes in as it is, without a
  // label in front. If neither advice nor audience tags are left, the whole section 适合谁 is
  // dropped.
  const advice = [
    transportLabel && `建议出行：${transportLabel}`,
    bestSeason && `适合季节：${bestSeason}`,
    bestTimeText,
  ].filter(Boolean)
  // Sections without data are left out together with their headings, while a missing figure in the
  // fact grid is passed on as an empty text. The leading 约 is cut from the duration, so 约 3 小时
  // becomes 3 小时. Any safety level other than `normal` brings the warning, also one that this code
  // does not know. Progress on the routes is shown only in the state `joined`, so somebody whose
  // registration is in another state sees the routes without it.
  return (
    <>
      <DetailTitle
        kicker={['探索', activity.activityTypeLabel, activity.isFeatured && '官方精选'].filter(Boolean).join(' · ')}
        title={activity.name}
        subtitle={[activityPlace(activity), activity.tagline].filter(Boolean).join(' · ')}
      />
      {banner ? <Banner {...banner} /> : null}
      <FactGrid
        items={[
          {
            label: '建议时长',
            value: formatDuration(activity.durationMinutes, activity.durationUnit)?.replace(/^约 /, '') ?? '',
          },
          { label: '里程', value: formatDistanceM(activity.totalDistanceM) ?? '' },
          { label: '打卡点', value: activity.checkinCount > 0 ? `${activity.checkinCount} 个` : '' },
          { label: '难度', value: activity.difficultyLabel },
        ]}
      />
      {audienceTags.length + advice.length > 0 ? (
        <DetailSection title="适合谁">
          <TagRow tags={audienceTags} />
          {advice.map((line) => (
            <Text key={line} style={detailStyles.paragraph}>
              {line}
            </Text>
          ))}
        </DetailSection>
      ) : null}
      {activity.safetyLevel === 'normal' ? null : (
        <Banner title="这条线有一定难度或风险" body="出发前请看参加须知，量力而行" tone="warn" />
      )}
      {activity.description ? (
        <DetailSection title="活动介绍">
          <Text style={detailStyles.paragraph}>{activity.description}</Text>
        </DetailSection>
      ) : null}
      {routes.length > 0 ? (
        <View onLayout={({ nativeEvent }) => onRoutesAt(nativeEvent.layout.y)}>
          <DetailSection title="包含的路线" trailing={`${routes.length} 条`}>
            {routes.map((route) => (
              <ActivityRouteRow
                key={route.id}
                route={route}
                showsProgress={activity.registration?.state === 'joined'}
                onPress={() => router.push({ pathname: '/explore-route', params: { routeId: route.id } })}
              />
            ))}
          </DetailSection>
        </View>
      ) : null}
      {activity.viaPlaces.length > 0 ? (
        <DetailSection title="途经">
          <Text style={detailStyles.paragraph}>{activity.viaPlaces.join(' → ')}</Text>
        </DetailSection>
      ) : null}
      {activity.notice ? (
        <DetailSection title="参加须知">
          <Text style={detailStyles.paragraph}>{activity.notice}</Text>
        </DetailSection>
      ) : null}
      <HostEventInvitation />
    </>
  )
}

const styles = StyleSheet.create({
  failed: { marginTop: 18, gap: 12 },
})
