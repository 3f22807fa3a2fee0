/*
 * Puts at most one layer of the check-in flow over the trip page, chosen by `layer.kind`, and
 * nothing when no kind matches. The flow holds the layer and the handlers that move it on; the
 * live run supplies the position, the journey and the progress shown beside it. The viewfinder
 * also reads the photo store to count what this journey has so far.
 */
import { PhotoViewfinder } from '@/capture/photos/PhotoViewfinder'
import { nearestPoint } from '../photos/explorePhoto'
import { useExplorePhotoStore } from '../photos/explorePhotoStore'
import { stampsOf } from '../trip/targets'
import { checkedText, scoreText } from './bars'
import { distanceFrom, lastCheckin } from './roadbook/rowState'
import { AnswerSheet } from './sheets/AnswerSheet'
import { CheckinSheet } from './sheets/CheckinSheet'
import { CheckinSuccess } from './sheets/CheckinSuccess'
import type { CheckinFlow, ShotRequest } from './useCheckinFlow'
import type { LiveRun } from './useLiveTrip'

interface FlowLayersProps {
  flow: CheckinFlow
  live: LiveRun
  landscape: boolean
}

/** The prompt, the viewfinder, the answer and the success, one after the other. */
export function FlowLayers({ flow, live, landscape }: FlowLayersProps) {
  const { layer } = flow
  const { trip, journey, checked, progress } = live
  if (layer?.kind === 'prompt') {
    const distanceM = distanceFrom(live.here, layer.prompt.point)
    return <CheckinSheet {...layer.prompt} distanceM={distanceM} onCheckin={flow.checkIn} onLater={flow.close} />
  }
  if (layer?.kind === 'shot') {
    return <Viewfinder request={layer.request} flow={flow} live={live} landscape={landscape} />
  }
  // An answer layer whose point has no task falls through to the check for 'success' and so draws
  // nothing.
  if (layer?.kind === 'answer' && layer.point.task) {
    // Writing `task` again makes it non-null in the type of the whole point; the check above
    // narrows only the property.
    const point = { ...layer.point, task: layer.point.task }
    // Skipping takes the same way as submitting, with null for the answer.
    return <AnswerSheet point={point} onSubmit={flow.answer} onSkip={() => flow.answer(null)} />
  }
  if (layer?.kind !== 'success') return null
  const { outcome } = layer
  const stamps = stampsOf(trip)
  // The verdict comes from the journey and not from `outcome`, so a status that changes there
  // shows on the next render. Without a check-in both fields are null.
  const checkin = lastCheckin(journey, outcome.point.pointKey)
  return (
    <CheckinSuccess
      {...outcome}
      verdict={checkin?.status ?? null}
      verdictNote={checkin?.note ?? null}
      stamp={{ count: stamps.filter(({ pointKey }) => checked.has(pointKey)).length, total: stamps.length }}
      progressText={`${checkedText(progress)} · ${scoreText(progress)}`}
      onDone={flow.close}
    />
  )
}

function titleOf(request: ShotRequest, routeName: string): string {
  if (request.kind === 'free') return routeName
  const { point, manual } = request
  // A task's name wins over `manual`: a manual shot at a point with a task still bears the task's
  // name.
  return `${point.name} · ${point.task?.name ?? (manual ? '手动打卡作证' : '打卡')}`
}

function Viewfinder({ request, flow, live, landscape }: FlowLayersProps & { request: ShotRequest }) {
  const { trip, journey, here } = live
  const records = useExplorePhotoStore((state) => state.records)
  // Photos of the same route from an earlier journey don't count. A `takenAt` that can't be parsed
  // gives NaN, which fails the comparison and leaves the photo out.
  const photos = records.filter(
    ({ routeId, takenAt }) => routeId === trip.routeId && Date.parse(takenAt) >= journey.startedAt,
  )
  return (
    <PhotoViewfinder
      hud={{ kind: 'explore', routeName: titleOf(request, trip.routeName), nearest: nearestPoint(trip.points, here) }}
      landscape={landscape}
      count={photos.length}
      lastThumbUri={photos.at(-1)?.localUri ?? null}
      blockedMessage={null}
      onClose={flow.close}
      onShot={flow.onShot}
    />
  )
}
