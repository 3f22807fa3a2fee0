/*
 * Shows a search over public races and activities, both loaded as whole lists and filtered on the
 * phone. The screen holds the typed text, the chosen kind and an optional theme; the bar and the
 * chips get these values and report changes back. `searchResults` turns the two lists and the
 * filters into rows, and `searchState` tells whether to show loading, a failure or a note. The
 * text passes through a deferred value on its way to the results, so the field can be ahead of the
 * list for a moment.
 */
import { useDeferredValue, useMemo, useState } from 'react'
import { FlatList, Pressable, StyleSheet, Text, TextInput, View } from 'react-native'
import { PUBLIC_EVENTS } from '@/events/workbench/lists'
import { EXPLORE_ACTIVITIES } from '@/explore/catalogue/catalogueApi'
import { usePhoneClock } from '@/stage/useStageClock'
import { HostEventCard } from '@/support/contact/hostEventEntries'
import { Chip } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useQuestion } from '@/ui/loading/useLoaded'
import { useGoBack } from '@/ui/screen/goBack'
import { usePageInsets } from '@/ui/screen/insets'
import { READABLE_WIDTH } from '@/ui/screen/readableWidth'
import { palette } from '@/ui/theme'
import { openActivity, openRace } from '../openEvent'
import { ActivityResult, RaceResult } from './ResultRow'
import { type SearchKind, searchResults, searchState } from './searchResults'

/**
 * The chips stand in this order.
 */
const KINDS: { key: SearchKind; label: string }[] = [
  { key: 'all', label: '全部' },
  { key: 'explore', label: '探索' },
  { key: 'race', label: '赛事' },
]

/**
 * One array for all renders. A new `[]` each time would change `activities` while there is no
 * data, and the results would be worked out again with every render.
 */
const NOTHING: never[] = []

/** Searches what the discover tab knows, on the phone. With a `type` it begins with the activities of that kind. */
export function DiscoverSearchScreen({ type }: { type?: string }) {
  // Both lists are asked for whatever kind is chosen, so changing the kind later filters what is
  // there.
  const races = useQuestion(PUBLIC_EVENTS, '公开活动列表加载失败。')
  const explore = useQuestion(EXPLORE_ACTIVITIES, '探索活动加载失败。')
  const [query, setQuery] = useState('')
  // `type` counts just for the first render; after that the kind and the theme belong to the user,
  // and a new `type` on a mounted screen changes neither.
  const [kind, setKind] = useState<SearchKind>(type ? 'explore' : 'all')
  const [theme, setTheme] = useState(type ?? null)

  const activities = explore.data ?? NOTHING
  // The letters come first, the list follows.
  const wanted = useDeferredValue(query)
  // The same moment while somebody types, so that rows that stay aren't drawn anew with each letter.
  const now = usePhoneClock()
  // Depends on the deferred text, not on `query`: the urgent render after a keystroke finds the
  // same dependencies and keeps the old results.
  const results = useMemo(
    () => searchResults(races.data ?? NOTHING, activities, { query: wanted, kind, theme, now }),
    [races.data, activities, wanted, kind, theme, now],
  )
  // The filters go in as well, since a failed source matters just where it was asked for: with the
  // activities missing, races can still be listed under a note, while 探索 alone has nothing to
  // show.
  const { isLoading, failure, note } = searchState({ races, explore }, { kind, theme }, results.length)

  // The theme's label is looked up in the loaded activities, so its chip is absent until one of
  // that type has arrived, though the filter already holds. `openRace` and `openActivity` are
  // handed on as they are: wrapping them in a new function here would undo the `memo` of the rows.
  // `handled` lets a tap on a row count while the keyboard is open, instead of just closing it.
  return (
    <Page>
      <SearchBar query={query} onChange={setQuery} autoFocus={!type} />
      <KindChips
        kind={kind}
        onKind={setKind}
        theme={activities.find(({ activityType }) => activityType === theme)?.activityTypeLabel}
        onClearTheme={() => setTheme(null)}
      />
      <FlatList
        data={results}
        keyExtractor={({ key }) => key}
        renderItem={({ item }) =>
          'race' in item ? (
            <RaceResult race={item.race} position={item.position} now={now} onPress={openRace} />
          ) : (
            <ActivityResult activity={item.activity} now={now} onPress={openActivity} />
          )
        }
        ListHeaderComponent={note ? <Text style={styles.note}>{note}</Text> : null}
        ListEmptyComponent={
          isLoading || failure ? (
            <NotLoaded
              error={isLoading ? null : failure}
              isLoading={isLoading}
              reload={explore.reload}
              waiting="正在加载…"
            />
          ) : (
            <NothingFound query={wanted} />
          )
        }
        contentContainerStyle={styles.list}
        keyboardShouldPersistTaps="handled"
        initialNumToRender={8}
        maxToRenderPerBatch={4}
        windowSize={3}
      />
    </Page>
  )
}

/**
 * Gets the deferred text, so the message names the search that the empty list belongs to. Blanks
 * alone count as no search: two spaces give the plain text, without the offer to host an event.
 */
function NothingFound({ query }: { query: string }) {
  if (!query.trim()) return <Text style={styles.none}>暂时没有内容</Text>
  return (
    <View style={styles.nothing}>
      <Text style={styles.none}>{`没有找到「${query}」相关的活动`}</Text>
      <HostEventCard
        title="没找到合适的？你也可以自己办一场"
        body="告诉我们想法，我们帮你把活动办起来"
        action="我想办活动"
        source="app-search-empty"
      />
    </View>
  )
}

/**
 * The outer view takes the insets and paints the full width; the inner one is centred and stops
 * growing at `READABLE_WIDTH`.
 */
function Page({ children }: { children: React.ReactNode }) {
  const { top, left, right } = usePageInsets()
  return (
    <View style={[styles.page, { paddingTop: top + 8, paddingLeft: left, paddingRight: right }]}>
      <View style={styles.column}>{children}</View>
    </View>
  )
}

interface SearchBarProps {
  query: string
  /**
   * Called with the whole new text on each change, and with an empty one by the clear button.
   */
  onChange: (query: string) => void
  autoFocus: boolean
}

/**
 * Keeps no text of its own: the field shows `query`, so typing and clearing both work through
 * `onChange`. It must get the immediate text, because a deferred one would make the field lag
 * behind the keys.
 */
function SearchBar({ query, onChange, autoFocus }: SearchBarProps) {
  const goBack = useGoBack('discover')
  return (
    <View style={styles.bar}>
      <Pressable role="button" aria-label="返回" onPress={goBack} style={styles.icon}>
        <Glyph name="chevron-back" size={22} color={palette.textSoft} />
      </Pressable>
      <View style={styles.field}>
        <Glyph name="search" size={17} color={palette.textMuted} />
        <TextInput
          aria-label="搜活动、路线、地点"
          placeholder="搜活动、路线、地点"
          placeholderTextColor={palette.textMuted}
          value={query}
          onChangeText={onChange}
          autoFocus={autoFocus}
          returnKeyType="search"
          style={styles.input}
        />
        {query ? (
          <Pressable role="button" aria-label="清空" onPress={() => onChange('')} style={styles.icon}>
            <Glyph name="close-circle" size={18} color={palette.textMuted} />
          </Pressable>
        ) : null}
      </View>
    </View>
  )
}

interface KindChipsProps {
  kind: SearchKind
  onKind: (kind: SearchKind) => void
  /** What the wanted kind of activity is called. */
  theme?: string
  /**
   * Drops the theme and leaves the kind as it is, so a search opened for one type goes on among
   * all activities.
   */
  onClearTheme: () => void
}

/**
 * The kinds act as radio buttons with one chosen at a time. The theme is a separate chip that can
 * be taken away but not picked here.
 */
const KindChips = ({ kind, onKind, theme, onClearTheme }: KindChipsProps) => (
  <View style={styles.chips}>
    {KINDS.map(({ key, label }) => (
      <Chip key={key} isRadio label={label} isChosen={key === kind} onPress={() => onKind(key)} />
    ))}
    {theme ? <Chip isChosen label={theme} icon="close" aria-label={`不限${theme}`} onPress={onClearTheme} /> : null}
  </View>
)

/**
 * `minWidth: 0` lets the field and its input shrink inside the row, where a browser would
 * otherwise keep them at the width of their content. The zero outline removes the browser's focus
 * ring. `icon` gives the small glyphs a 44 by 44 area to press.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: palette.bg },
  column: { flex: 1, width: '100%', maxWidth: READABLE_WIDTH, alignSelf: 'center' },
  bar: { flexDirection: 'row', alignItems: 'center', paddingRight: 16 },
  icon: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: 46,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingLeft: 12,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.surface,
  },
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    paddingVertical: 0,
    fontSize: 16,
    color: palette.text,
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, paddingHorizontal: 16, paddingVertical: 10 },
  list: { paddingHorizontal: 16, paddingBottom: 40 },
  note: { paddingVertical: 6, fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  nothing: { gap: 16 },
  none: { paddingVertical: 24, fontSize: 14.5, lineHeight: 21, color: palette.textSoft },
})
