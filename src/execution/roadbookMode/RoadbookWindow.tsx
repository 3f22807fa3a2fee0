/*
 * Draws the part of the roadbook that starts at baseIndex, up to SLOTS boxes, and marks where the
 * car is, what is passed and which boxes lie in speed zones. The position comes in as props; a
 * press on a box's notes goes to the execution store, and the new top box comes back through the
 * parent.
 */
import { memo, useCallback } from 'react'
import { StyleSheet, View } from 'react-native'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { tapFeedback } from '@/ui/cues'
import { useExecutionStore } from '../executionStore'
import { RoadbookBox } from '../roadbook/box/RoadbookBox'
import { oncePerRoadbook } from '../roadbook/oncePerRoadbook'
import { buildAverageSpeedZoneRangeIndexes, buildSpeedZoneRangeIndexes } from '../roadbook/speedZones'
import { waypointOrdinals } from './course'
import { SLOTS } from './useModeLayout'

/** Which boxes are framed as zones. */
export const zonesOf = oncePerRoadbook((items) => ({
  speed: buildSpeedZoneRangeIndexes(items),
  average: buildAverageSpeedZoneRangeIndexes(items),
}))

interface WindowProps {
  items: RoadbookItem[]
  /** The box at the top. */
  baseIndex: number
  /** Where the car is. */
  currentIndex: number
  boxHeight: number
  landscape: boolean
  wide: boolean
  tablet: boolean
  onCalibrate: (item: RoadbookItem) => void
}

/** The box that counts, and the two after it. */
export const RoadbookWindow = memo(function RoadbookWindow(props: WindowProps) {
  const { items, baseIndex, currentIndex, boxHeight } = props
  const zones = zonesOf(items)

  // Depends on both values it reads: with an old baseIndex, a press on the top box would no longer
  // be recognised as one.
  const browse = useCallback(
    (item: RoadbookItem) => {
      // Found by identity, so the item has to be an object of this very array, as those from the
      // slice below are.
      const index = items.indexOf(item)
      // A lower box moves to the top, and the top box goes one back: with 5 on top, a press on 7
      // hands on 7 and a press on 5 hands on 4. On the very first box this is -1.
      useExecutionStore.getState().browseTo(index === baseIndex ? index - 1 : index, items.length)
      tapFeedback()
    },
    [items, baseIndex],
  )

  return (
    <View style={styles.window}>
      {items.slice(baseIndex, baseIndex + SLOTS).map((item, slot) => {
        // Counted in the whole roadbook and not in the window, as the zones and currentIndex are.
        // With 5 on top, the second slot is 6.
        const index = baseIndex + slot
        return (
          // A box that moves up keeps its pictures.
          <RoadbookBox
            key={`${item.seqNo}-${index}`}
            item={item}
            height={boxHeight}
            active={index === currentIndex}
            passed={index < currentIndex}
            waypointOrdinal={waypointOrdinals(items).get(item.seqNo) ?? null}
            speedZoneActive={zones.speed.has(index)}
            averageSpeedZoneActive={zones.average.has(index)}
            previewLayout={false}
            landscapeLayout={props.landscape}
            wide={props.wide}
            tablet={props.tablet}
            onDoublePressTotalDistance={props.onCalibrate}
            onPressNotes={browse}
          />
        )
      })}
    </View>
  )
})

const styles = StyleSheet.create({ window: { gap: 4 } })
