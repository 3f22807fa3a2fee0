import type { FilePlace } from '@/platform/storage/filePlace'
import { listFiles } from '@/platform/storage/files'
import type { PointPhoto } from '../points/pointRecords'
import { sizeOf, sizeOfAll } from './tileFiles'

// The photos of a route's points that are kept on the phone, named after their addresses.

const PHOTOS_FOLDER = 'explore-photos'

const FNV_OFFSET = 0x811c9dc5
const FNV_PRIME = 0x01000193

function hashOf(text: string, start: number, factor: number): string {
  let hash = start
  for (let index = 0; index < text.length; index += 1) {
    hash = Math.imul(hash ^ text.charCodeAt(index), factor)
  }
  return (hash >>> 0).toString(16).padStart(8, '0')
}

export const photoFileName = (url: string): string =>
  `${hashOf(url, FNV_OFFSET, FNV_PRIME)}${hashOf(url, FNV_PRIME, FNV_OFFSET)}.img`

export const packPhotoPlace = (url: string): FilePlace => `${PHOTOS_FOLDER}/${photoFileName(url)}`

let names: Set<string> | null = null

/** Afterwards `hasLocalPhoto` can tell. One that a dying battery has left without content counts as missing. */
export async function lookUpPhotos(): Promise<void> {
  if (names) return
  const found = await listFiles(PHOTOS_FOLDER).catch(() => null)
  const sizes = await Promise.all((found ?? []).map((name) => sizeOf(`${PHOTOS_FOLDER}/${name}`)))
  if (found) names = new Set([...found.filter((_, index) => sizes[index]), ...(names ?? [])])
}

export const hasLocalPhoto = (url: string): boolean => url !== '' && (names?.has(photoFileName(url)) ?? false)

export function rememberPhoto(url: string): void {
  names?.add(photoFileName(url))
}

/** Each photo of these points once. */
export const packPhotos = (points: readonly { photos: readonly PointPhoto[] }[]): string[] => [
  ...new Set(points.flatMap(({ photos }) => photos.map(({ url }) => url)).filter(Boolean)),
]

export const photosSize = (urls: readonly string[]): Promise<number> => sizeOfAll(urls.map(packPhotoPlace))
