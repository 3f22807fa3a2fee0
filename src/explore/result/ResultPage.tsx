/*
 * Turns one finished journey into its result screen, from the map and headline down to the photos.
 * `resultOf` derives most of the figures, and the `official` record among them steers the rest:
 * while it is null, the headline says only that the trip has ended and the footer offers nothing
 * that needs a server id. The page keeps no state of its own. `UploadNote` reads the sync state
 * from the trip store itself, so sending can progress there without this page taking part.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { ActionRow, AppScreen, CardRow, Panel, PrimaryButton, palette, SecondaryButton, StatTile } from '@/ui/screenKit'
import { TripMap } from '../map/TripMap'
import type { ExplorePhoto } from '../photos/explorePhoto'
import { PointSymbol } from '../points/PointSymbol'
import { collectedStamps, type FinishedJourney, growthLines, missedText, resultOf, waitsFor } from './journeyResult'
import { TripPhotos } from './TripPhotos'
import { UploadNote } from './UploadNote'

/**
 * Limits the symbols on the growth card, not the count in its text: with five collected stamps,
 * three symbols stand beside a line that `growthLines` worked out without this limit.
 */
const STAMPS_SHOWN = 3

interface ResultPageProps {
  journey: FinishedJourney
  /** Earned by the journey, as far as it is known. */
  xp: number
  /**
   * Shown as given, so the caller must pass only photos of this journey. An empty list leaves out
   * the whole photo panel.
   */
  photos: ExplorePhoto[]
  accessToken: string
}

export function ResultPage({ journey, xp, photos, accessToken }: ResultPageProps) {
  const { trip, checked, finishedAt, isPrivate } = journey
  // `official` stays null for a private journey even if the server lists it as finished. Without
  // it, `completed`, `reason` and `missed` come from the phone's forecast, so they may change once
  // the server has scored the journey. `drivenM` is the full trip distance for a completed
  // journey, otherwise the farthest point reached or checked.
  const { official, completed, drivenM, reason, missed, tiles } = resultOf(journey)
  // Null hides the card altogether. Otherwise this is a pair whose second string may be empty,
  // which is why the second line is tested again before it is drawn.
  const growth = growthLines(journey, official, xp)
  // Day and month are read in the phone's time zone. `getMonth` counts from zero, so March comes
  // as 2 and the headline adds one.
  const day = new Date(finishedAt)
  // One target for two moves: closing goes back to it, while the link in the missed panel pushes
  // it on top and so leaves this page to return to.
  const route = { pathname: '/explore-route', params: { routeId: trip.routeId } } as const
  // `dismissTo` takes screens off the stack until the route page is reached, so going back from
  // there doesn't open the result again.
  const leave = () => router.dismissTo(route)

  // A private journey gets a plain way out, as both other actions need `official.id`. For the rest
  // the buttons are there from the start, disabled, and their labels name what they wait for: with
  // the issue 'offline' the first reads 联网后可分享, otherwise 上传完可分享. The `official &&` in the
  // handlers also narrows the type before the id is read.
  return (
    <AppScreen
      compactTop
      compactBottom
      hideAuthButton
      footer={
        isPrivate ? (
          <PrimaryButton label="完成" onPress={leave} />
        ) : (
          <ActionRow>
            <SecondaryButton
              label={official ? '分享' : waitsFor(journey, '可分享')}
              icon="share-social-outline"
              disabled={!official}
              onPress={() =>
                official && router.push({ pathname: '/explore-share', params: { journeyId: official.id } })
              }
            />
            <PrimaryButton
              label={official ? '写成旅程故事' : waitsFor(journey, '可写故事')}
              icon="create-outline"
              disabled={!official}
              onPress={() =>
                official && router.push({ pathname: '/story-compose', params: { exploreJourneyId: official.id } })
              }
            />
          </ActionRow>
        )
      }
    >
      <View>
        <TripMap
          thumbnail
          trip={trip}
          accessToken={accessToken}
          checked={checked}
          walkedAlongM={drivenM}
          style={styles.map}
        />
        <Pressable role="button" aria-label="完成，回到路线" onPress={leave} style={styles.close}>
          <Glyph name="close" size={20} color={palette.text} />
        </Pressable>
      </View>
      <View style={styles.head}>
        <Text role="heading" style={styles.title}>
          {trip.routeName} · {official ? (completed ? '完成 ✓' : '未完成') : '旅程已结束'}
        </Text>
        <Text style={styles.muted}>
          {day.getMonth() + 1} 月 {day.getDate()} 日 · {trip.activityName}
        </Text>
        {!completed && reason ? <Text style={styles.warning}>{reason}</Text> : null}
      </View>
      <View style={styles.tiles}>
        {tiles.map((tile) => (
          <StatTile key={tile.label} isOneLine {...tile} />
        ))}
      </View>
      {growth ? (
        <CardRow>
          {collectedStamps(journey)
            .slice(0, STAMPS_SHOWN)
            .map(({ pointKey, symbol }) => (
              <PointSymbol key={pointKey} size={34} symbol={symbol} />
            ))}
          <View style={styles.fill}>
            <Text style={styles.strong}>{growth[0]}</Text>
            {growth[1] ? <Text style={styles.muted}>{growth[1]}</Text> : null}
          </View>
        </CardRow>
      ) : null}
      <UploadNote journey={journey} />
      {journey.refused > 0 ? (
        <Text style={styles.warning}>{journey.refused} 条记录未被接受，原始数据仍保留在手机，请在数据同步中查看</Text>
      ) : null}
      {missed.length > 0 ? (
        <Panel
          title="漏掉的"
          headerAction={
            <Pressable role="link" onPress={() => router.push(route)} style={styles.link}>
              <Text style={styles.linkText}>下次补上 ›</Text>
            </Pressable>
          }
        >
          <Text style={styles.text}>{missedText(missed)}</Text>
        </Panel>
      ) : null}
      {photos.length > 0 ? <TripPhotos photos={photos} /> : null}
    </AppScreen>
  )
}

/**
 * `close` is placed against the view around the map, so it floats over the picture. `link` keeps a
 * touch height of 44, but its vertical margins of -10 make it take only 24 in the panel's header.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  map: { height: 210, borderRadius: 20 },
  close: {
    position: 'absolute',
    top: 10,
    left: 10,
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: palette.surface,
  },
  head: { alignItems: 'center', gap: 3 },
  title: { textAlign: 'center', fontSize: 20, lineHeight: 28, fontWeight: '800', color: palette.text },
  muted: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
  warning: { textAlign: 'center', fontSize: 13.5, lineHeight: 20, color: palette.warningText },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  strong: { fontSize: 15.5, lineHeight: 22, fontWeight: '800', color: palette.text },
  text: { fontSize: 14, lineHeight: 22, color: palette.textSoft },
  link: { minHeight: 44, justifyContent: 'center', marginVertical: -10 },
  linkText: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.accentText },
})
