/*
 * Lists the photos of one track with their upload status, and lets the user agree to the upload of
 * chosen ones. TrackPhotosCard picks the track's records out of the store and Photos keeps what
 * belongs to the screen: the marks, the photo that is open and a message. What is chosen is worked
 * out from the marks and the current records at each render, so a change in the store shows up
 * here without any syncing. Consent and upload are a single step, handed to the store.
 */
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Panel, PrimaryButton, palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { AlbumSwitch } from './AlbumSwitch'
import { canChooseToUpload, describeTrackPhotos, type JourneyPhoto, PHOTO_CONSENT_LINES } from './journeyPhoto'
import { PhotoThumb } from './PhotoThumb'
import { PhotoViewer } from './PhotoViewer'
import { usePhotoStore } from './photoStore'

interface TrackPhotosCardProps {
  trackId: string | null
  accessToken: string | null
}

/** The photos of one drive, and which of them go to the cloud. Nothing for a drive without photos. */
export function TrackPhotosCard({ trackId, accessToken }: TrackPhotosCardProps) {
  // Selects the whole list and filters it afterwards: a selector that filters would return a new
  // array each time, which the store would take for a change.
  const records = usePhotoStore((state) => state.records)
  const photos = records.filter((photo) => photo.trackId === trackId)
  return trackId && photos.length > 0 ? <Photos {...{ trackId, accessToken, photos }} /> : null
}

function statusLine(photos: JourneyPhoto[], trackId: string, uploading: boolean): string {
  const { uploaded, waiting, rejected, localOnly } = describeTrackPhotos(photos, trackId)
  // One reason stands for all rejected photos: the error of the first one, or a general phrase if
  // it has none.
  const reason = photos.find(({ status }) => status === 'rejected')?.error ?? '服务端不收'
  // A zero count gives false, which the filter drops. With 2 uploaded, 1 waiting during an upload
  // and 2 local ones the line reads "已上传 2 张 · 1 张等待上传（上传中…） · 2 张只在手机上".
  return [
    uploaded > 0 && `已上传 ${uploaded} 张`,
    waiting > 0 && `${waiting} 张等待上传${uploading ? '（上传中…）' : '（赛段数据传完后上传）'}`,
    rejected > 0 && `${rejected} 张没传上去：${reason}`,
    localOnly > 0 && `${localOnly} 张只在手机上`,
  ]
    .filter(Boolean)
    .join(' · ')
}

interface PhotosProps {
  trackId: string
  accessToken: string | null
  photos: JourneyPhoto[]
}

function Photos({ trackId, accessToken, photos }: PhotosProps) {
  const uploading = usePhotoStore((state) => state.uploading)
  // Ids the user has ticked. Some may belong to photos that can no longer be chosen, so use chosen
  // rather than this set.
  const [marked, setMarked] = useState<ReadonlySet<string>>(new Set())
  const [openId, setOpenId] = useState<string | null>(null)
  const [message, setMessage] = useState<string | null>(null)

  const choosable = photos.filter(canChooseToUpload).map(({ id }) => id)
  // Filtering the choosable ids by the marks, and not the other way round, drops marks of photos
  // that were deleted or agreed to in the meantime.
  const chosen = choosable.filter((id) => marked.has(id))
  const allChosen = chosen.length === choosable.length
  // Looked up by id at each render, so the viewer gets the current record, and goes away by itself
  // once that photo is removed.
  const open = photos.find(({ id }) => id === openId)

  // Builds a new set, as React would skip the render if the old one were changed in place. Working
  // from the previous value keeps quick taps from overwriting each other.
  const toggle = (id: string) =>
    setMarked((before) => new Set(before.has(id) ? [...before].filter((one) => one !== id) : [...before, id]))

  const upload = () => {
    if (!accessToken) return
    // Clearing the marks doesn't empty chosen, which is a constant of this render and still holds
    // the ids for the call below.
    setMarked(new Set())
    setMessage(null)
    void usePhotoStore.getState().consentAndUpload(chosen, accessToken)
  }

  return (
    <Panel
      title={`本段照片 · ${photos.length} 张`}
      headerAction={
        choosable.length > 0 ? (
          <Tappable hitSlop={12} onPress={() => setMarked(new Set(allChosen ? [] : choosable))} dim={0.6}>
            <Text style={styles.link}>{allChosen ? '取消全选' : '全选'}</Text>
          </Tappable>
        ) : null
      }
    >
      <View style={styles.thumbs}>
        {photos.map((photo, index) => (
          <PhotoThumb
            key={photo.id}
            photo={photo}
            name={`第 ${index + 1} 张`}
            chosen={chosen.includes(photo.id)}
            onToggle={() => toggle(photo.id)}
            onOpen={() => setOpenId(photo.id)}
          />
        ))}
      </View>
      <Text style={styles.text}>{statusLine(photos, trackId, uploading)}</Text>

      {choosable.length > 0 ? (
        <View style={styles.consent}>
          <Text style={styles.question}>要用这些照片写旅程故事？勾选后上传</Text>
          {PHOTO_CONSENT_LINES.map((line) => (
            <Text key={line} style={styles.text}>{`· ${line}`}</Text>
          ))}
          <PrimaryButton
            label={chosen.length > 0 ? `同意并上传选中的 ${chosen.length} 张` : '先勾选要上传的照片'}
            disabled={!accessToken || chosen.length === 0 || uploading}
            onPress={upload}
          />
          {accessToken ? null : <Text style={styles.text}>登录后才能上传。</Text>}
        </View>
      ) : null}

      <AlbumSwitch onMessage={setMessage} />
      {message ? <Text style={styles.text}>{message}</Text> : null}
      {open ? <PhotoViewer photo={open} accessToken={accessToken} onClose={() => setOpenId(null)} /> : null}
    </Panel>
  )
}

const styles = StyleSheet.create({
  link: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.accentText },
  thumbs: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  text: { fontSize: 13, lineHeight: 20, color: palette.textSoft },
  consent: { gap: 8, padding: 14, borderRadius: 14, backgroundColor: palette.surfaceDeep },
  question: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.text },
})
