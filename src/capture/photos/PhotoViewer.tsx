/*
 * Shows one journey photo on a dark full-screen page, with a line on where its copies are and a
 * row of actions below. The record comes in as a prop and changes go out through the actions of
 * usePhotoStore, so a new star or status appears when the caller passes the changed record. Both
 * deletions ask in a dialog first; the one in the cloud is offered for an uploaded photo while
 * there is an access token.
 */
import { Image, StyleSheet, Text, View } from 'react-native'
import { usePictureUri } from '@/platform/pictures/pictureFiles'
import { appAlert } from '@/ui/dialogs/dialogs'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { useInsets } from '@/ui/screen/insets'
import { FullModal } from '@/ui/sheets/FullModal'
import { Tappable } from '@/ui/Tappable'
import { fixedDarkPalette } from '@/ui/theme'
import type { JourneyPhoto } from './journeyPhoto'
import { usePhotoStore } from './photoStore'

/**
 * The order of the cases decides: an uploaded photo is told as such whatever else is set, and
 * cloudDeleted is looked at before consentAt. The album is a separate matter and is appended, so a
 * ready photo without consent that is in the album gives "只在手机上 · 已存相册".
 */
function stateOf({ status, cloudDeleted, consentAt, savedToAlbum }: JourneyPhoto): string {
  const place =
    status === 'uploaded'
      ? '已上传（只有你看得到）'
      : cloudDeleted
        ? '云端已删除，只在手机上'
        : consentAt
          ? '等待上传'
          : '只在手机上'
  return savedToAlbum ? `${place} · 已存相册` : place
}

interface PhotoViewerProps {
  photo: JourneyPhoto
  accessToken: string | null
  onClose: () => void
}

/** A photo on the whole screen, with what can be done to it. */
export function PhotoViewer({ photo, accessToken, onClose }: PhotoViewerProps) {
  const uri = usePictureUri(photo.localUri)
  const insets = useInsets()
  // getState takes the actions without subscribing to the store. A change there doesn't render
  // this component again by itself; that comes with a new photo prop.
  const { setStarred, saveToAlbum, deleteFromCloud, remove } = usePhotoStore.getState()
  const { id, starred } = photo

  // The token is a parameter because the button that calls this has already ruled out null, which
  // a dialog callback couldn't rely on.
  const askCloudDeletion = (token: string) =>
    appAlert('删除云端这张？', '云端那份删掉，手机里的照片还在。已经写好的故事里的照片不受影响。', [
      { text: '取消', style: 'cancel' },
      {
        text: '删云端',
        style: 'destructive',
        onPress: async () => {
          // The viewer stays open whatever the answer is, since the copy on the phone can still be
          // looked at.
          if (!(await deleteFromCloud(id, token))) appAlert('没删成', '网络不通或服务器忙，请稍后再试。')
        },
      },
    ])

  const askDeletion = () =>
    appAlert('删除这张照片？', '手机里和已上传的都会删掉（已存到相册的那份不受影响）。', [
      { text: '取消', style: 'cancel' },
      {
        text: '删除',
        style: 'destructive',
        onPress: () => {
          // Not waited for, so the viewer closes at once while the removal goes on. The token may
          // be null here: this button is there without a login too.
          void remove(id, accessToken)
          onClose()
        },
      },
    ])

  return (
    <FullModal name="照片" visible onBack={onClose}>
      <View style={[styles.page, { paddingTop: insets.top, paddingBottom: insets.bottom + 12 }]}>
        <View style={styles.picture}>
          {uri ? <Image source={{ uri }} aria-label="照片" resizeMode="contain" style={styles.image} /> : null}
        </View>
        <Text style={styles.state}>{stateOf(photo)}</Text>
        <View style={styles.actions}>
          <Action
            icon={starred ? 'star' : 'star-outline'}
            label={starred ? '已标星' : '标星'}
            onPress={() => void setStarred(id, !starred, accessToken)}
          />
          <Action icon="download-outline" label="存相册" onPress={async () => void appAlert(await saveToAlbum(id))} />
          {photo.status === 'uploaded' && accessToken ? (
            <Action icon="cloud-offline-outline" label="删云端" onPress={() => askCloudDeletion(accessToken)} />
          ) : null}
          <Action icon="trash-outline" label="删除" onPress={askDeletion} />
          <Action icon="close" label="关闭" onPress={onClose} />
        </View>
      </View>
    </FullModal>
  )
}

const Action = ({ icon, label, onPress }: { icon: GlyphName; label: string; onPress: () => void }) => (
  <Tappable onPress={onPress} style={styles.action} dim={0.6}>
    <Glyph name={icon} size={22} color={fixedDarkPalette.text} />
    <Text style={styles.label}>{label}</Text>
  </Tappable>
)

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: '#000000' },
  picture: { flex: 1 },
  image: { width: '100%', height: '100%' },
  state: { padding: 12, textAlign: 'center', fontSize: 13, lineHeight: 19, color: fixedDarkPalette.textSoft },
  actions: { flexDirection: 'row', justifyContent: 'center', paddingHorizontal: 8 },
  action: { flex: 1, maxWidth: 96, minHeight: 56, alignItems: 'center', justifyContent: 'center', gap: 4 },
  label: { fontSize: 12, lineHeight: 16, color: fixedDarkPalette.text },
})
