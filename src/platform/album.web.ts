import type { FilePlace } from './filePlace'
import { offerDownload } from './offerDownload.web'

/** A browser's album is its folder of downloads. */
export const saveToAlbum = (picture: FilePlace): Promise<void> => offerDownload(picture)
