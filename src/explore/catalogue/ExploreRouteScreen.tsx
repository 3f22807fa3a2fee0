/*
 * Shows one explore route, fetched by its id, as a page with a start button docked below it and a
 * sheet for a single point. The screen holds the loaded answer and the opened point, while the
 * page part keeps no state: it lays out the route it is given and hands a tapped point back up,
 * which opens the sheet. Until there is a route, the loading state stands in its place, and a trip
 * stored on the phone can offer another way to set off. Sections without data leave no heading
 * behind.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native'
import { requirePrivacyConsent } from '@/consent/privacyStore'
import { formatDistanceM, formatDuration, routeDates } from '@/events/eventFormats'
import { RARELY_MS } from '@/server/answers'
import { useSignedInUser } from '@/session/signedInUser'
import { DetailBody, DetailHero, DetailSection, DetailTitle, detailStyles, FactGrid, InfoRows } from '@/ui/detailKit'
import { Glyph } from '@/ui/Glyph'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { useGoBack } from '@/ui/screen/goBack'
import { palette, SecondaryButton } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { checkinSummary } from '../points/pointTexts'
import { RoutePointSheet } from '../points/RoutePointSheet'
import { useIsLate } from '../useIsLate'
import { useStoredTrips } from '../useStoredTrips'
import { fetchExploreRoute } from './catalogueApi'
import { hasRichText, RichTextView } from './RichTextView'
import type { ExploreRouteDetail, RouteImage, RoutePoint } from './routeRecords'
import { StartDock } from './StartDock'
import { TimelinePoint } from './TimelinePoint'

/** What there is to see on a route, and the way to set off. */
export function ExploreRouteScreen({ routeId }: { routeId?: string }) {
  const goBack = useGoBack('discover')
  const user = useSignedInUser()
  // A missing or empty id gives null, which also keeps the lateness check below switched off.
  // Otherwise the key carries the id, so "r1" becomes "explore-route r1" and two routes never
  // share one key.
  const key = routeId ? `explore-route ${routeId}` : null
  // The token goes along when somebody is signed in. A guest sends undefined, which the public
  // catalogue accepts as well.
  const loaded = useLoaded(key, () => fetchExploreRoute(routeId ?? '', user?.accessToken), '加载失败，请稍后重试。', {
    everyMs: RARELY_MS,
  })
  const route = loaded.data
  // Holds the point itself, and null means that no point is open. The sheet stays mounted either
  // way and is told through this value.
  const [openPoint, setOpenPoint] = useState<RoutePoint | null>(null)
  // Lateness counts only while a route was asked for and neither data nor an error has come. Once
  // there is an error, the stored-trip button below no longer needs it.
  const isLate = useIsLate(key !== null && !route && !loaded.error)
  // Being stored changes nothing while the route loads well. It matters only after an error or a
  // long wait, when the start page can be opened with the same routeId.
  const isStored = useStoredTrips().some((trip) => trip.routeId === routeId)

  // A route that is there wins over an error, so the page is drawn whenever there is data. The
  // dock sits beside the body, not in it, because it is positioned absolutely against this root
  // view. The hero shows a count from two pictures on: five give "5 张", one gives nothing.
  return (
    <View style={detailStyles.root}>
      <DetailBody>
        <DetailHero
          imageUrl={route?.coverUrl}
          onBack={goBack}
          count={route && route.gallery.length > 1 ? `${route.gallery.length} 张` : undefined}
        />
        {routeId ? null : <Text style={detailStyles.error}>没有指定路线。</Text>}
        {route ? (
          <RoutePage route={route} onOpenPoint={setOpenPoint} />
        ) : (
          <View style={styles.failed}>
            {routeId ? <NotLoaded {...loaded} /> : null}
            {(loaded.error || isLate) && isStored ? (
              <SecondaryButton
                label="路线已存到手机，去出发"
                icon="download-outline"
                onPress={() => router.push({ pathname: '/explore-start', params: { routeId } })}
              />
            ) : null}
          </View>
        )}
      </DetailBody>
      {route ? <StartDock route={route} /> : null}
      <RoutePointSheet point={openPoint} onClose={() => setOpenPoint(null)} />
    </View>
  )
}

/**
 * Fixes the order of the sections and leaves out those with nothing to tell. The audience and
 * takeaway texts share one heading, which appears as soon as either of them has words.
 */
function RoutePage({ route, onOpenPoint }: { route: ExploreRouteDetail; onOpenPoint: (point: RoutePoint) => void }) {
  // The dates can be missing. The kicker filters out empty parts before joining, so no separator
  // is left dangling after the activity name.
  const dates = routeDates(route.startDate, route.endDate)
  // The label already says that the duration is an estimate, so a leading "约 " is cut: "约 2 小时"
  // becomes "2 小时". Points without a pointKey are keyed by index and name, which keeps two stops
  // of the same name apart, as "0 湖边" and "3 湖边". Only a point with hasDetail gets a press
  // handler, and its absence is what makes the entry a plain row.
  return (
    <>
      <DetailTitle
        kicker={[`路线 · ${route.activityName}`, dates].filter(Boolean).join(' · ')}
        title={route.name}
        subtitle={route.tagline}
      />
      {route.contributorName ? (
        <View style={styles.contributor}>
          <Glyph name="person-circle-outline" size={17} color={palette.textMuted} />
          <Text style={detailStyles.muted}>
            由途友 <Text style={styles.strong}>{route.contributorName}</Text> 贡献
          </Text>
        </View>
      ) : null}
      <FactGrid
        items={[
          { label: '里程', value: formatDistanceM(route.distanceM) ?? '' },
          { label: '预计用时', value: formatDuration(route.durationMinutes)?.replace(/^约 /, '') ?? '' },
          { label: '出行方式', value: route.transportLabel },
          { label: '难度', value: route.difficultyLabel },
        ]}
      />
      {route.highlights.length > 0 ? (
        <DetailSection title="亮点">
          {route.highlights.map((highlight) => (
            <View key={highlight} style={styles.highlight}>
              <Text style={styles.mark}>✦</Text>
              <Text style={[detailStyles.paragraph, styles.fill]}>{highlight}</Text>
            </View>
          ))}
        </DetailSection>
      ) : null}
      {route.audienceText || route.takeawayText ? (
        <DetailSection title="适合谁">
          {route.audienceText ? <Text style={detailStyles.paragraph}>{route.audienceText}</Text> : null}
          {route.takeawayText ? <Text style={detailStyles.muted}>收获：{route.takeawayText}</Text> : null}
        </DetailSection>
      ) : null}
      {hasRichText(route.descriptionDoc) ? (
        <DetailSection title="路线介绍">
          <RichTextView doc={route.descriptionDoc} images={route.inlineImages} />
        </DetailSection>
      ) : null}
      {route.points.length > 0 ? (
        <DetailSection title="路线" trailing={checkinSummary(route.points, route.checkinCount) ?? undefined}>
          <View>
            {route.points.map((point, index) => (
              <TimelinePoint
                key={point.pointKey ?? `${index} ${point.name}`}
                point={point}
                isLast={index === route.points.length - 1}
                onPress={point.hasDetail ? () => onOpenPoint(point) : undefined}
              />
            ))}
          </View>
        </DetailSection>
      ) : null}
      {route.practicalInfo.length > 0 ? (
        <DetailSection title="实用信息">
          <InfoRows rows={route.practicalInfo} />
        </DetailSection>
      ) : null}
      {route.notice ? (
        <DetailSection title="注意事项">
          <Text style={detailStyles.paragraph}>{route.notice}</Text>
        </DetailSection>
      ) : null}
      <Gallery images={route.gallery} />
      <ContributeCard />
    </>
  )
}

/**
 * Consent is asked for first, and the contribute page opens only if that call gives a truthy
 * answer. Swapping the two operands would navigate before consent.
 */
function ContributeCard() {
  return (
    <Tappable onPress={() => requirePrivacyConsent() && router.push('/route-contribute')} style={styles.contribute}>
      <Glyph name="trail-sign-outline" size={22} color={palette.accentText} />
      <View style={styles.fill}>
        <Text style={[detailStyles.paragraph, styles.strong]}>我也有好路线</Text>
        <Text style={detailStyles.muted}>分享给大家，被采纳 +300 探索值</Text>
      </View>
      <Text style={styles.mark}>贡献</Text>
      <Glyph name="chevron-forward" size={16} color={palette.accentText} />
    </Tappable>
  )
}

/**
 * Needs at least two images, the same threshold as the count on the hero. An image without a
 * thumbUrl is skipped in the strip. A null caption is turned into undefined because aria-label
 * takes a string or nothing.
 */
const Gallery = ({ images }: { images: readonly RouteImage[] }) =>
  images.length > 1 ? (
    <DetailSection title="图集">
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.gallery}>
        {images.map(({ id, thumbUrl, caption }) =>
          thumbUrl ? (
            <Image key={id} aria-label={caption ?? undefined} source={{ uri: thumbUrl }} style={styles.thumbnail} />
          ) : null,
        )}
      </ScrollView>
    </DetailSection>
  ) : null

/**
 * The "strong" style is also used on a Text nested in a muted one, where it changes weight and
 * colour and inherits the rest. The "fill" style gives a text the width left in its row, so that
 * long lines wrap beside the icon or mark.
 */
const styles = StyleSheet.create({
  failed: { marginTop: 18, gap: 12 },
  contributor: { flexDirection: 'row', alignItems: 'center', gap: 6, marginTop: 8 },
  contribute: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    marginTop: 24,
    padding: 14,
    borderRadius: 16,
    backgroundColor: palette.accentSoft,
  },
  strong: { fontWeight: '800', color: palette.text },
  highlight: { flexDirection: 'row', gap: 8 },
  mark: { fontSize: 14.5, lineHeight: 24, color: palette.accentText },
  fill: { flex: 1 },
  gallery: { gap: 8 },
  thumbnail: { width: 150, height: 104, borderRadius: 12, backgroundColor: palette.surfaceRaised },
})
