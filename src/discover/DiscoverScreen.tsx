/*
 * Draws the discover page from two lists that load independently, public races and explore
 * activities, so that one half can show while the other is missing. Both go with the chosen city
 * and one moment in time into `discoverSections`, and `rowsOf` turns the sections into the rows of
 * a single vertical list. The header above the rows holds the choice of city and the way in for
 * invite codes. A signed-in user looks a code up in a sheet and is taken to the race or activity
 * it belongs to; a guest is led to the profile tab, past the consent gate.
 */
import { router } from 'expo-router'
import { type ReactElement, useMemo, useState } from 'react'
import { FlatList, StyleSheet, Text, View } from 'react-native'
import { requirePrivacyConsent } from '@/consent/privacyStore'
import { InviteLookupSheet } from '@/events/registration/InviteLookupSheet'
import type { InviteMatch } from '@/events/registration/registrationApi'
import { PUBLIC_EVENTS } from '@/events/workbench/lists'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { EXPLORE_ACTIVITIES } from '@/explore/catalogue/catalogueApi'
import { now } from '@/platform/clock'
import { useSignedInUser } from '@/session/signedInUser'
import { ActionBar } from '@/ui/detailKit'
import { LoadFailed } from '@/ui/loading/LoadFailed'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useQuestion } from '@/ui/loading/useLoaded'
import { openTab } from '@/ui/screen/openTab'
import { useIsGuest } from '@/ui/screen/useIsGuest'
import { AppScreen, palette, SectionTitle } from '@/ui/screenKit'
import { AnytimeCard } from './catalogue/AnytimeCard'
import { DiscoverTop } from './catalogue/DiscoverTop'
import {
  chosenCity,
  citiesOf,
  type DiscoverSections,
  discoverSections,
  type SoonEntry,
} from './catalogue/discoverSections'
import { RaceRow } from './catalogue/RaceRow'
import { SoonCard } from './catalogue/SoonCard'
import { ThemeTiles } from './catalogue/ThemeTiles'
import { openActivity, openRace } from './openEvent'

/** The page, row by row. The catalogue may be long, so only rows near the screen are drawn. */
function rowsOf({ soon, anytime, themes, races }: DiscoverSections, myIds: Set<string>, now: number): ReactElement[] {
  // The title is a row of its own and comes only together with other rows, so an empty section
  // leaves no heading behind. Titles serve as keys as well and have to differ from each other.
  const section = (rows: ReactElement[], title: string, note?: string) =>
    rows.length > 0 ? [<SectionTitle key={title} title={title} note={note} />, ...rows] : []
  // The soon entries and the themes are one row each, while activities and races give one row per
  // record. The keys carry the kind, since an activity and a race with the same id would otherwise
  // clash in the one list. The position of a race counts on from the soon entries: with three of
  // those, the first race gets position 3.
  return [
    ...section(soon.length > 0 ? [<SoonRow key="soon" soon={soon} />] : [], '近期可报名', '按截止时间'),
    ...section(
      anytime.map((activity) => (
        <AnytimeCard key={`activity ${activity.id}`} activity={activity} now={now} onPress={openActivity} />
      )),
      '随时出发',
      '精选路线',
    ),
    ...section(themes.length > 0 ? [<ThemeTiles key="themes" themes={themes} onPress={openTheme} />] : [], '按主题'),
    ...section(
      races.map((race, index) => (
        <RaceRow
          key={`race ${race.eventId}`}
          race={race}
          position={index + soon.length}
          isMine={myIds.has(race.eventId)}
          now={now}
          onPress={openRace}
        />
      )),
      '赛事',
    ),
  ]
}

const openTheme = (type: string) => router.push({ pathname: '/discover-search', params: { type } })

/**
 * One shared array, because a fresh `[]` at each render would count as a changed dependency and
 * make the memos below work out cities and sections again each time.
 */
const NOTHING: never[] = []

/** The shop window: public events and explore activities, for guests as well. */
export function DiscoverScreen() {
  const user = useSignedInUser()
  const isGuest = useIsGuest()
  const myEvents = useWorkbenchStore((state) => state.events)
  const publicRaces = useQuestion(PUBLIC_EVENTS, '公开活动列表加载失败。')
  const explore = useQuestion(EXPLORE_ACTIVITIES, '加载失败，下拉重试。')
  // Only the wish of the user, null until a city is picked. What the page goes by is `city` below,
  // which is settled anew against the cities that the loaded activities have.
  const [wantedCity, setCity] = useState<string | null>(null)
  const [isInviteOpen, setInviteOpen] = useState(false)

  const races = publicRaces.data ?? NOTHING
  const activities = explore.data ?? NOTHING
  const cities = useMemo(() => citiesOf(activities), [activities])
  const city = chosenCity(cities, wantedCity)
  // A set, since each race row asks whether its event is among the user's own.
  const myIds = useMemo(() => new Set(myEvents.map(({ eventId }) => eventId)), [myEvents])
  const { sections, drawnAt } = useMemo(() => {
    // The time is taken together with the sections and handed to the rows as well, so that a card
    // judges its record by the same moment as the sorting did. A render for another reason, such
    // as opening the invite sheet, keeps both; new data or another city renews both.
    const drawnAt = now()
    return { drawnAt, sections: discoverSections(races, activities, { city, now: drawnAt }) }
  }, [races, activities, city])

  // Without consent the gate comes up and this tap is dropped. The user taps again after agreeing,
  // as nothing remembers the wish to sign in.
  const signIn = () => {
    if (requirePrivacyConsent()) openTab('profile')
  }
  // The sheet is closed first, so that it is not still open when the user comes back from the
  // page. The code travels along as a parameter; the activity page, for one, hands it to its
  // registration bar.
  function openMatch({ kind, id }: InviteMatch, invite: string) {
    setInviteOpen(false)
    if (kind === 'race') router.push({ pathname: '/event-detail', params: { eventId: id, invite } })
    else router.push({ pathname: '/explore-activity', params: { activityId: id, invite } })
  }

  // Looks at the loaded lists and not at the rows. While both are empty the list's empty component
  // reports loading or failure, and the footer stays away so that the same message is not shown
  // twice.
  const isEmpty = races.length === 0 && activities.length === 0
  // An error counts only for a list that has no data at all, so a refresh that fails over races
  // already shown is not reported here. When both lists are missing, the error of the races is the
  // one that shows. Loading counts for either list.
  const loaded = {
    error: [publicRaces, explore].find(({ data, error }) => !data && error)?.error ?? null,
    isLoading: publicRaces.isLoading || explore.isLoading,
    reload: explore.reload,
  }

  return (
    <View style={styles.page}>
      <AppScreen
        compactTop
        hideAuthButton
        onRefresh={explore.reload}
        list={(contentStyle, refreshControl) => (
          <FlatList
            data={rowsOf(sections, myIds, drawnAt)}
            keyExtractor={({ key }) => String(key)}
            renderItem={({ item }) => item}
            ListHeaderComponent={
              <DiscoverTop
                cities={cities}
                city={city}
                onCity={setCity}
                onInvite={() => (user ? setInviteOpen(true) : signIn())}
              />
            }
            ListEmptyComponent={
              loaded.error || loaded.isLoading ? (
                <NotLoaded {...loaded} waiting="正在加载…" />
              ) : (
                <Text style={styles.note}>新的活动发布后会出现在这里。</Text>
              )
            }
            // For when only one half of the catalogue has come.
            ListFooterComponent={isEmpty ? null : <LoadFailed {...loaded} />}
            contentContainerStyle={[contentStyle, isGuest && styles.aboveBar]}
            showsVerticalScrollIndicator={false}
            initialNumToRender={5}
            maxToRenderPerBatch={2}
            windowSize={5}
            refreshControl={refreshControl}
          />
        )}
      />
      {isGuest ? (
        <ActionBar title="登录后可报名活动、下载路书" action={{ label: '登录 / 注册', onPress: signIn }} />
      ) : null}
      {user ? (
        <InviteLookupSheet
          key={user.userId}
          visible={isInviteOpen}
          token={user.accessToken}
          onClose={() => setInviteOpen(false)}
          onFound={openMatch}
        />
      ) : null}
    </View>
  )
}

/**
 * Races and activities share the row of soon entries, so the kind decides which record the entry
 * holds and which page opens.
 */
const openSoon = (entry: SoonEntry) =>
  entry.kind === 'race' ? openRace(entry.race.eventId) : openActivity(entry.activity.id)

/**
 * A horizontal list inside one row of the vertical one, with small render batches of its own.
 * Activity keys have a prefix, so that a race with the same id stays a different entry.
 */
const SoonRow = ({ soon }: { soon: SoonEntry[] }) => (
  <FlatList
    horizontal
    data={soon}
    keyExtractor={(entry) => (entry.kind === 'race' ? entry.race.eventId : `activity ${entry.activity.id}`)}
    renderItem={({ item, index }) => <SoonCard entry={item} position={index} onPress={openSoon} />}
    contentContainerStyle={styles.soon}
    showsHorizontalScrollIndicator={false}
    initialNumToRender={3}
    maxToRenderPerBatch={1}
    windowSize={3}
  />
)

/**
 * `aboveBar` is given only to guests, whose page carries the sign-in bar. It comes last in the
 * style array, so its bottom padding wins over one in `contentStyle`.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  aboveBar: { paddingBottom: 192 },
  note: { fontSize: 13.5, lineHeight: 20, color: palette.textMuted },
  soon: { gap: 12 },
})
