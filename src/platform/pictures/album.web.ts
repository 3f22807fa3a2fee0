import { offerDownload } from '../otherApps/offerDownload.web'
import type { FilePlace } from '../storage/filePlace'

/** A browser's album is its folder of downloads. */
export const saveToAlbum = (picture: FilePlace): Promise<void> => offerDownload(picture)
