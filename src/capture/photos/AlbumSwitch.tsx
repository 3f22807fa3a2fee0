import { StyleSheet, Text, View } from 'react-native'
import { Toggle } from '@/ui/Toggle'
import { palette } from '@/ui/theme'
import { usePhotoStore } from './photoStore'

const LABEL = '拍照同时存到手机相册'

/** The switch counts for all photos that are taken in the app. `onMessage` hears why it couldn't be switched on. */
export function AlbumSwitch({ onMessage }: { onMessage: (reason: string | null) => void }) {
  const isOn = usePhotoStore((state) => state.autoSaveToAlbum)
  return (
    <View style={styles.option}>
      <Text style={styles.label}>{LABEL}</Text>
      <Toggle
        label={LABEL}
        value={isOn}
        onChange={async (on) => onMessage(await usePhotoStore.getState().setAutoSaveToAlbum(on))}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  option: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
  label: { flex: 1, fontSize: 14, lineHeight: 20, color: palette.text },
})
