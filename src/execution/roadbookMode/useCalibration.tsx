/*
 * Lets the driver set the total to a box's distance and take it back for a few seconds. The total
 * and its undo live in the execution store; only the message is kept here.
 */
import { useCallback } from 'react'
import { StyleSheet, View } from 'react-native'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull } from '@/server/readers'
import { tapFeedback } from '@/ui/cues'
import { useExecutionStore } from '../executionStore'
import { canUndoCalibration } from '../stageOdometer'
import { UndoToast } from './instruments/UndoToast'
import { useShortMessage } from './useShortMessage'

const SHOWN_MS = 5000

/** Sets the total to the distance of a box. The toast says so for a moment, and takes it back. */
export function useCalibration() {
  const [message, show] = useShortMessage(SHOWN_MS)
  const canUndo = useExecutionStore(({ odometer }) => canUndoCalibration(odometer))
  const calibrate = useCallback(
    (item: RoadbookItem | undefined) => {
      const distanceM = numberOrNull(item?.distanceM)
      // A box without a distance leaves the total alone, with no feedback and no toast.
      if (distanceM === null) return
      useExecutionStore.getState().calibrateTotal(distanceM)
      tapFeedback()
      // Metres become kilometres with two decimals: 12340 reads 12.34.
      show(`大里程已校准到 ${(distanceM / 1000).toFixed(2)}`)
    },
    [show],
  )
  const undo = () => {
    useExecutionStore.getState().undoOdometerReset()
    tapFeedback()
    show(null)
  }
  // Both have to hold, so the toast goes when its time is up or as soon as the store has nothing
  // left to undo.
  const toast = message !== null && canUndo && (
    <View style={styles.toast}>
      <UndoToast message={message} onUndo={undo} />
    </View>
  )
  return { calibrate, toast }
}

const styles = StyleSheet.create({ toast: { ...StyleSheet.absoluteFill, justifyContent: 'flex-end' } })
