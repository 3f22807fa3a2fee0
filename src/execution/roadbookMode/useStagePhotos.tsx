/*
 * Gives the drive screen its photo button and viewfinder, and stores each shot with the place,
 * time and distance at which it was taken. The button is locked by the task's time gate or by what
 * the phone can still hold, and a press then explains why instead of opening the camera. Photos
 * are filtered by the run's track, so the count and the last thumbnail belong to this run alone.
 */
import { useEffect, useMemo, useState } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { type CaptureContext, captureBlock } from '@/capture/photos/journeyPhoto'
import { type CloseReason, PhotoViewfinder } from '@/capture/photos/PhotoViewfinder'
import { availableBytes, markPhotoIntroShown, photoIntroShown } from '@/capture/photos/photoFiles'
import { usePhotoStore } from '@/capture/photos/photoStore'
import { offsetToNow } from '@/events/serverClock'
import { GATE_PHOTO_CAPTURE, resolvePhotoGate } from '@/events/timeGates'
import { stageTaskOf } from '@/events/workbench/workbenchState'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { now } from '@/platform/clock'
import { tapFeedback } from '@/ui/cues'
import { appAlert } from '@/ui/dialogs/dialogs'
import { useExecutionStore } from '../executionStore'
import { totalDistanceM } from '../odometer'
import { useSteady } from './useSteady'

const INTRODUCTION = `建议由领航员拍摄；驾驶时请勿操作手机。
照片先存在手机上，赛段结束后由你挑选是否上传（只用于生成你的旅程故事）。`

interface Drive {
  /** The time, now and then: gates open by the clock. */
  tick: number
  landscape: boolean
  speedKph: number | null
  /** The active box, from 0; null without a roadbook. */
  currentIndex: number | null
  nextWaypointM: number | null
  onReturn: (message: string) => void
}

/** The camera of the stage that is being driven; null where no photos are taken. */
export function useStagePhotos({ tick, landscape, speedKph, currentIndex, nextWaypointM, onReturn }: Drive) {
  const context = useExecutionStore((state) => state.execution.context)
  const task = useWorkbenchStore((state) => stageTaskOf(state, context?.eventId, context?.stageId))
  const records = usePhotoStore((state) => state.records)
  const [isOpen, setOpen] = useState(false)
  const photos = records.filter(({ trackId }) => trackId === context?.trackId)
  const block = captureBlock(photos.length, useFreeBytes(photos.length, isOpen))
  // Without a task the offset starts from 0. The same result judges the gate and is stored with
  // the shot.
  const clockOffsetMs = offsetToNow(task?.clockOffsetMs ?? 0)
  const photoGate = resolvePhotoGate(task?.timeGates[GATE_PHOTO_CAPTURE], tick, clockOffsetMs)
  const storageMessage = block.blocked ? block.message : null
  // Both reasons can hold at once; the gate's message then comes first.
  const message = photoGate.visible && photoGate.gate.locked ? photoGate.gate.message : storageMessage

  // The steady function keeps its identity between renders, so the memo of the button holds while
  // fixes come in. The action still sees the message of the latest render.
  const onPress = useSteady(async () => {
    tapFeedback()
    if (message) {
      appAlert('暂时不能拍照', message)
    } else if (await photoIntroShown()) {
      setOpen(true)
    } else {
      // The introduction is marked as shown only when its key is pressed, so until then the next
      // press brings it up again.
      const begin = () => {
        void markPhotoIntroShown()
        setOpen(true)
      }
      appAlert('途中拍照', INTRODUCTION, [{ text: '知道了', onPress: begin }])
    }
  })
  const button = useMemo(
    () => ({ count: photos.length, locked: message !== null, onPress }),
    [photos.length, message, onPress],
  )
  // Must stay below the hooks: React needs them called in the same order in every render, also
  // when there is nothing to show.
  if (!context || !photoGate.visible) return null

  function close(reason: CloseReason) {
    setOpen(false)
    if (reason === 'near_waypoint') onReturn('前方航点，已回到路书')
  }

  // The HUD counts boxes from 1, so currentIndex 4 is shown as 5, while the stored shot keeps the
  // 4.
  const viewfinder = isOpen ? (
    <PhotoViewfinder
      hud={{ kind: 'race', seqNo: currentIndex === null ? null : currentIndex + 1, speedKph, nextWaypointM }}
      landscape={landscape}
      count={photos.length}
      lastThumbUri={photos.at(-1)?.localUri ?? null}
      blockedMessage={storageMessage}
      onClose={close}
      onShot={({ uri, ...size }) =>
        usePhotoStore.getState().capture(uri, size, { ...context, ...whereabouts(), clockOffsetMs, currentIndex })
      }
    />
  ) : null
  return { button, viewfinder }
}

/** Where the car is at the moment of the shutter. */
function whereabouts(): Pick<CaptureContext, 'nowMs' | 'lastPoint' | 'odometerM'> {
  // Read from the stores at the call and not from the last render, so the shot gets the newest fix
  // and distance. Without a fix the empty object leaves lat and lng undefined, and lastPoint
  // becomes null.
  const { lat, lng, accuracy, speed, bearing } = useIngestionStore.getState().lastPoint ?? {}
  return {
    nowMs: now(),
    odometerM: totalDistanceM(useExecutionStore.getState().odometer),
    lastPoint:
      lat === undefined || lng === undefined
        ? null
        : { lat, lng, accuracyM: accuracy ?? null, speedMps: speed ?? null, headingDeg: bearing ?? null },
  }
}

/** The room on the phone, asked anew with every photo. */
function useFreeBytes(photoCount: number, isOpen: boolean): number | null {
  const [free, setFree] = useState<number | null>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each photo takes room, and the phone may fill up otherwise.
  useEffect(() => {
    // An answer that comes after the next photo, after the viewfinder opened or closed, or after
    // the page has gone is dropped. Otherwise a slow older answer could overwrite a newer one.
    let isShown = true
    availableBytes().then((bytes) => isShown && setFree(bytes))
    return () => {
      isShown = false
    }
  }, [photoCount, isOpen])
  return free
}
