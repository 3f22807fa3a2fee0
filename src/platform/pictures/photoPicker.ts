import type { FilePlace } from '../storage/filePlace'

/** A picture as it is seen; its sides are 0 when the device doesn't tell them. */
export interface Photo {
  place: FilePlace
  width: number
  height: number
}

/** Lets the user choose pictures of the phone, in the system's own picker, which needs no permission. None: []. */
export async function pickPhotos(most: number): Promise<Photo[]> {
  const { launchImageLibraryAsync } = await import('expo-image-picker')
  const { assets } = await launchImageLibraryAsync({
    mediaTypes: ['images'],
    allowsMultipleSelection: most > 1,
    selectionLimit: most,
    orderedSelection: true,
    exif: false,
    quality: 1,
  })
  // Older phones let the user choose more.
  return (assets ?? []).slice(0, most).map(({ uri, width, height }) => ({ place: uri, width, height }))
}
