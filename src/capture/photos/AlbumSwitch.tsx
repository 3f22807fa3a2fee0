import { SwitchLine } from '@/ui/SwitchRow'
import { usePhotoStore } from './photoStore'

/** The switch counts for all photos that are taken in the app. `onMessage` hears why it couldn't be switched on. */
export const AlbumSwitch = ({ onMessage }: { onMessage: (reason: string | null) => void }) => (
  <SwitchLine
    label="拍照同时存到手机相册"
    value={usePhotoStore((state) => state.autoSaveToAlbum)}
    onChange={async (on) => onMessage(await usePhotoStore.getState().setAutoSaveToAlbum(on))}
  />
)
