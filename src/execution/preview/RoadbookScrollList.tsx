/*
 * Lays out every item of a roadbook in a virtualised list, as a data card or as a graphic box
 * depending on the mode. Zones and waypoint numbers depend on the whole roadbook, so they are
 * derived from all items and then looked up for the one row.
 */
import { useCallback } from 'react'
import { FlatList, StyleSheet, useWindowDimensions } from 'react-native'
import type { RoadbookDocument, RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { useInsets } from '@/ui/screen/insets'
import { RoadbookBox } from '../roadbook/box/RoadbookBox'
import { waypointOrdinals } from '../roadbookMode/course'
import { zonesOf } from '../roadbookMode/RoadbookWindow'
import { DataRoadbookItem } from './DataRoadbookItem'
import type { RoadbookLook } from './ModeSwitch'

/** A list of every box, to be read and not to be driven by: nothing is marked, nothing can be pressed. */
export function RoadbookScrollList({ mode, roadbook }: { mode: RoadbookLook; roadbook: RoadbookDocument }) {
  const { items } = roadbook
  const { bottom } = useInsets()
  const { width } = useWindowDimensions()
  // Window width, not list width: the list itself stops growing at 900.
  const wide = width >= 700

  // Stays the same function until items, mode or width class change, so that other renders give
  // the list no reason to redraw its rows.
  const renderItem = useCallback(
    ({ item, index }: { item: RoadbookItem; index: number }) => {
      // Zones are looked up by position in the list, waypoint ordinals by seqNo. An item without
      // an ordinal gets null.
      const zones = zonesOf(items)
      const zone = { speedZoneActive: zones.speed.has(index), averageSpeedZoneActive: zones.average.has(index) }
      return mode === 'data' ? (
        <DataRoadbookItem item={item} {...zone} />
      ) : (
        <RoadbookBox
          item={item}
          {...zone}
          active={false}
          passed={false}
          waypointOrdinal={waypointOrdinals(items).get(item.seqNo) ?? null}
          previewLayout
          landscapeLayout={false}
          wide={wide}
        />
      )
    },
    [items, mode, wide],
  )

  // The key joins seqNo and index, so two items with the same seqNo still have different keys,
  // such as 7-6 and 7-7.
  return (
    <FlatList
      data={items}
      renderItem={renderItem}
      keyExtractor={({ seqNo }, index) => `${seqNo}-${index}`}
      initialNumToRender={6}
      removeClippedSubviews
      contentContainerStyle={[styles.list, { paddingBottom: bottom + 16 }]}
    />
  )
}

const styles = StyleSheet.create({
  list: { width: '100%', maxWidth: 900, alignSelf: 'center', gap: 6, padding: 6 },
})
