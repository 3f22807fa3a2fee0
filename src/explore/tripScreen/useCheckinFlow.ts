import { useRef, useState } from 'react'
import type { PictureSize } from '@/capture/photos/journeyPhoto'
import { now } from '@/platform/clock'
import type { FilePlace } from '@/platform/storage/byteFiles'
import { tapFeedback } from '@/ui/cues'
import { checkedKeys, doneTaskKeys } from '../journey/journeyCounts'
import { isTripFixFresh } from '../location/tripFix'
import { type ExplorePhoto, useExplorePhotoStore } from '../photos/explorePhotoStore'
import type { ExploreTrip, TripPoint } from '../trip/exploreTrip'
import { useExploreTripStore } from '../tripStore'

export interface CheckinPrompt {
  point: TripPoint
  manual: boolean
  /** Why the check-in can't be done yet. */
  trouble?: string
}

interface ProofRequest {
  kind: 'task'
  point: TripPoint
  manual: boolean
  withTask: boolean
}

export type ShotRequest = { kind: 'free' } | ProofRequest

type Shot = PictureSize & { uri: FilePlace }

/** @public */
export interface CheckinOutcome {
  point: TripPoint
  gained: { checkin: number; task: number }
  photoUri: FilePlace | null
}

/** What lies over the screen on the way from a prompt to the check-in; one at a time. */
export type FlowLayer =
  | { kind: 'prompt'; prompt: CheckinPrompt }
  | { kind: 'shot'; request: ShotRequest }
  | { kind: 'answer'; point: TripPoint }
  | { kind: 'success'; outcome: CheckinOutcome }

/** Whether the check-in has to wait for a photo. */
const needsPhoto = ({ photoRequired, task }: TripPoint, manual: boolean, withTask: boolean): boolean =>
  (manual && photoRequired) || (withTask && task?.taskType === 'photo')

const LOCATING = '定位正在恢复，等位置更新后再打卡'

/** Check-ins, tasks and photos. All of it is recorded on the phone; nothing here waits for the network. */
export function useCheckinFlow(trip: ExploreTrip) {
  const [layer, setLayer] = useState<FlowLayer | null>(null)
  const latest = useRef<FlowLayer | null>(null)
  const store = useExploreTripStore.getState
  /** A layer has closed, and the next one isn't open yet. */
  const isChanging = useRef(false)

  const isOpen = () => latest.current !== null || isChanging.current
  const show = (next: FlowLayer | null) => {
    // At once, so that the second tap of a double tap finds nothing.
    latest.current = next
    setLayer(next)
  }
  /** Opens the next layer after the one before has closed: there is never more than one modal. */
  const showNext = (next: FlowLayer) => {
    show(null)
    isChanging.current = true
    setTimeout(() => {
      isChanging.current = false
      show(next)
    }, 0)
  }
  const succeed = (point: TripPoint, parts: { checkin?: boolean; task?: boolean; photoUri?: FilePlace }) => {
    const { checkin = true, task = false, photoUri = null } = parts
    const gained = { checkin: checkin ? point.checkinValue : 0, task: task ? point.taskValue : 0 }
    showNext({ kind: 'success', outcome: { point, gained, photoUri } })
  }

  function checkIn(withTask: boolean) {
    const open = latest.current
    if (open?.kind !== 'prompt') return
    const { point, manual } = open.prompt
    if (!manual && !isTripFixFresh(store().here, now())) return void checkInOnceLocated(open.prompt, withTask)
    tapFeedback()
    if (needsPhoto(point, manual, withTask)) {
      return showNext({ kind: 'shot', request: { kind: 'task', point, manual, withTask } })
    }
    const { pointKey, task } = point
    store().checkin({ pointKey, source: manual ? 'manual' : 'auto' })
    if (withTask && task?.taskType === 'answer') return showNext({ kind: 'answer', point })
    const isTaskDone = withTask && task?.taskType === 'generic'
    if (isTaskDone) store().submitTask({ pointKey })
    succeed(point, { task: isTaskDone })
  }

  async function checkInOnceLocated(prompt: CheckinPrompt, withTask: boolean) {
    show({ kind: 'prompt', prompt: { ...prompt, trouble: LOCATING } })
    await store().locate()
    const open = latest.current
    const isStillWanted = open?.kind === 'prompt' && open.prompt.point === prompt.point
    if (isStillWanted && isTripFixFresh(store().here, now())) checkIn(withTask)
  }

  function doTask(point: TripPoint) {
    const { pointKey, task } = point
    if (doneTaskKeys(store().journey).has(pointKey)) return
    if (task?.taskType === 'photo') {
      return showNext({ kind: 'shot', request: { kind: 'task', point, manual: false, withTask: true } })
    }
    if (task?.taskType === 'answer') return showNext({ kind: 'answer', point })
    store().submitTask({ pointKey })
    succeed(point, { checkin: false, task: true })
  }

  function answer(answerText: string | null) {
    const open = latest.current
    if (open?.kind !== 'answer') return
    const { point } = open
    if (answerText !== null) store().submitTask({ pointKey: point.pointKey, answerText })
    succeed(point, { task: answerText !== null })
  }

  /** Null for a photo that no longer belongs to this journey. The viewfinder says when one couldn't be kept. */
  async function keepShot({ uri, width, height }: Shot): Promise<ExplorePhoto | null> {
    const { here, userId, journey } = store()
    const { routeId: id, activityId, routeName: name, points } = trip
    const photo = await useExplorePhotoStore.getState().capture({
      rawUri: uri,
      size: { width, height },
      route: { id, activityId, name, points },
      fix: isTripFixFresh(here, now()) ? here : null,
    })
    const isSame = store().userId === userId && store().journey?.clientJourneyId === journey?.clientJourneyId
    return isSame ? photo : null
  }

  async function onShot(shot: Shot): Promise<void> {
    if (layer?.kind !== 'shot') return
    const { request } = layer
    const photo = await keepShot(shot)
    if (!photo) return
    if (request.kind === 'task') return prove(request, photo)
    const { pointKey, localUri, lat, lng } = photo
    store().addMedia({ kind: 'free', pointKey, localUri, lat, lng })
    // Free photos may wait; nothing else that is new does.
    void store().flush()
  }

  /** Checks in with the photo, and does the task that asked for it. */
  function prove({ point, manual, withTask }: ProofRequest, { localUri, lat, lng }: ExplorePhoto) {
    const { pointKey, task } = point
    const mediaId = store().addMedia({ kind: withTask ? 'task' : 'checkin', pointKey, localUri, lat, lng })
    const mediaClientIds = mediaId ? [mediaId] : []
    if (!checkedKeys(store().journey).has(pointKey)) {
      const source = manual ? 'manual' : 'auto'
      store().checkin({ pointKey, source, mediaClientIds: manual ? mediaClientIds : [] })
    }
    const isTaskDone = withTask && task?.taskType === 'photo'
    if (isTaskDone) store().submitTask({ pointKey, mediaClientIds })
    // Whoever closed the viewfinder meanwhile is told all the same.
    succeed(point, { task: isTaskDone, photoUri: localUri })
  }

  return {
    layer,
    isOpen,
    /** Offers a check-in. Whatever else is open closes first. */
    prompt: (point: TripPoint, manual: boolean) => showNext({ kind: 'prompt', prompt: { point, manual } }),
    takePhoto: () => {
      if (!isOpen()) show({ kind: 'shot', request: { kind: 'free' } })
    },
    close: () => show(null),
    checkIn,
    doTask,
    answer,
    onShot,
  }
}

export type CheckinFlow = ReturnType<typeof useCheckinFlow>
