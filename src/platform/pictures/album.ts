import { addressOf, type FilePlace } from '../storage/filePlace'

/** Copies a picture to the phone's album; `albumWritePermission` comes first. Its name needs an ending (".jpg"). */
export async function saveToAlbum(picture: FilePlace): Promise<void> {
  const { Asset } = await import('expo-media-library')
  await Asset.create(addressOf(picture))
}
