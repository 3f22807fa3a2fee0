/*
 * Searches places by text and hands the tapped one to the caller. The query and the hits live
 * here, while the chosen places belong to the draft. Adding a place empties both, so the field is
 * ready for the next one.
 */
import { useState } from 'react'
import { StyleSheet, Text, TextInput, View } from 'react-native'
import { formStyles, SmallButton } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import { useTask } from '@/ui/useTask'
import type { RoutePlace } from '../routeDraft'
import { type PlaceHit, searchPlaces } from '../submissionApi'

interface PlaceSearchProps {
  accessToken: string
  /**
   * Passed on with each search; null when the draft names no region.
   */
  city: string | null
  /**
   * Changes the placeholder only: the first place added is the start.
   */
  isFirst: boolean
  onAdd: (place: RoutePlace) => void
}

export function PlaceSearch({ accessToken, city, isFirst, onAdd }: PlaceSearchProps) {
  const [query, setQuery] = useState('')
  // Null means there is no result to show, before a search or after adding; an empty array means
  // that a search found nothing, and only that shows the hint.
  const [hits, setHits] = useState<PlaceHit[] | null>(null)
  const { busy: isSearching, error, run } = useTask('地点搜索失败，请稍后再试。')
  const canSearch = !isSearching && query.trim() !== ''
  // The check is repeated here because the keyboard's search key calls this as well, and the
  // disabled button doesn't hold that back.
  const search = () => canSearch && void run(() => searchPlaces(accessToken, query.trim(), city), setHits)

  // The address only helps to tell hits apart in the list. It is taken out here, and the rest of
  // the hit becomes the place.
  function add({ address: _, ...place }: PlaceHit) {
    setHits(null)
    setQuery('')
    onAdd(place)
  }

  // Name and coordinates together make the key, since hits may share a name. District and address
  // are shown when at least one is known.
  return (
    <>
      <View style={styles.row}>
        <TextInput
          aria-label="搜索地点"
          value={query}
          onChangeText={setQuery}
          onSubmitEditing={search}
          returnKeyType="search"
          placeholder={isFirst ? '搜索起点，如：永宁门' : '搜索下一个地点'}
          placeholderTextColor={palette.textMuted}
          style={[formStyles.input, styles.input]}
        />
        <SmallButton
          tone="accent"
          icon="search"
          label={isSearching ? '搜索中' : '搜索'}
          disabled={!canSearch}
          onPress={search}
        />
      </View>
      {error ? <Text style={formStyles.warn}>{error}</Text> : null}
      {hits?.length === 0 ? <Text style={formStyles.muted}>没搜到，换个说法试试。</Text> : null}
      {hits?.map((hit) => (
        <Tappable key={`${hit.name} ${hit.lng} ${hit.lat}`} onPress={() => add(hit)} style={styles.hit}>
          <Glyph name="add-circle-outline" size={20} color={palette.accent} />
          <View style={styles.texts}>
            <Text numberOfLines={1} style={styles.name}>
              {hit.name}
            </Text>
            {hit.district || hit.address ? (
              <Text style={formStyles.muted}>{[hit.district, hit.address].filter(Boolean).join(' · ')}</Text>
            ) : null}
          </View>
        </Tappable>
      ))}
    </>
  )
}

/**
 * `minWidth: 0` lets the input shrink beside the button instead of pushing it out of the row.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  input: { flex: 1, minWidth: 0, fontSize: 15 },
  hit: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 10 },
  texts: { flex: 1 },
  name: { fontSize: 15, lineHeight: 21, color: palette.text },
})
