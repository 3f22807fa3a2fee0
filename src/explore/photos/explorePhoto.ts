import type { PictureSize } from '@/capture/photos/journeyPhoto'
import { distanceMeters } from '@/execution/geodesy'
import type { FilePlace } from '@/platform/storage/byteFiles'
import { withDefaults } from '@/server/storedRecords'
import { isMinorPoint } from '../points/pointTexts'
import type { Position, TripPoint } from '../trip/exploreTrip'

/** Farther away than this a point has nothing to do with the photo. @public */
export const ATTACH_MAX_M = 2000

export interface PhotoRoute {
  id: string
  activityId: string
  name: string
  points: readonly Pick<TripPoint, 'pointKey' | 'name' | 'category' | 'lat' | 'lng'>[]
}

export type PhotoFix = Position & { accuracyM: number | null }

export interface NearestPoint {
  pointKey: string
  name: string
  distanceM: number
}

/** The nearest point with a name. A toilet names a place only where nothing else does. */
export function nearestPoint(points: PhotoRoute['points'], here: Position | null): NearestPoint | null {
  if (!here) return null
  const named = points.filter(({ name, lat, lng }) => name !== '' && Number.isFinite(lat) && Number.isFinite(lng))
  const major = named.filter((point) => !isMinorPoint(point))
  return (major.length > 0 ? major : named).reduce<NearestPoint | null>((nearest, { pointKey, name, lat, lng }) => {
    const distanceM = distanceMeters(here, { lat, lng })
    return nearest && nearest.distanceM <= distanceM ? nearest : { pointKey, name, distanceM }
  }, null)
}

export function buildExplorePhoto(from: {
  id: string
  localUri: FilePlace
  size: PictureSize
  route: PhotoRoute
  fix: PhotoFix | null
  now: number
}) {
  const { id, localUri, size, route, fix, now } = from
  const nearest = nearestPoint(route.points, fix)
  const point = nearest && nearest.distanceM <= ATTACH_MAX_M ? nearest : null
  return {
    id,
    localUri,
    /** The size of the camera's picture; the one that is kept may be smaller. */
    width: size.width,
    height: size.height,
    activityId: route.activityId,
    routeId: route.id,
    routeName: route.name,
    /** The nearest named point, unless it is too far away. */
    pointKey: point?.pointKey ?? null,
    pointName: point?.name ?? null,
    pointDistanceM: point && Math.round(point.distanceM),
    lat: fix?.lat ?? null,
    lng: fix?.lng ?? null,
    accuracyM: fix?.accuracyM ?? null,
    /** ISO text. */
    takenAt: new Date(now).toISOString(),
    uploadStatus: 'local' as const,
    savedToAlbum: false,
  }
}
/** A photo that the user took along a route. */
export type ExplorePhoto = ReturnType<typeof buildExplorePhoto>

const NO_PHOTO = buildExplorePhoto({
  id: '',
  localUri: '',
  size: { width: 0, height: 0 },
  route: { id: '', activityId: '', name: '', points: [] },
  fix: null,
  now: 0,
})

/** As an earlier version of the app may have stored it. */
export const storedExplorePhoto = (photo: unknown): ExplorePhoto => withDefaults(photo, NO_PHOTO)
