/*
 * Lays out the draft's photos as a grid of square tiles, each with its own delete button, followed
 * by a tile for adding more. Adding and removing go through `addPhotos` and `removePhoto` from the
 * props, and the grid follows the `photos` of the draft that comes back. The consent box appears
 * only once there is a photo to consent for, and it writes `photosOwned` through `change`.
 * `PhotoPicture` decides for each tile between the local image and a plain sign.
 */
import { useState } from 'react'
import { ActivityIndicator, Image, Pressable, StyleSheet, Text, View } from 'react-native'
import { usePictureUri } from '@/platform/pictures/pictureFiles'
import { Checkbox, FormCard, formStyles } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import { MAX_PHOTOS } from '../draftChecks'
import type { RouteDraftPhoto } from '../routeDraft'
import type { StepProps } from '../stepProps'

/**
 * The adding tile goes away when `photos.length` reaches `MAX_PHOTOS`, so the picker can't be
 * opened on a full grid. It is disabled during any job, but the spinner and the uploading text
 * belong to `busy === 'photo'` alone; during another job it keeps its count.
 */
export const PhotosStep = ({ draft: { photos, photosOwned }, busy, change, addPhotos, removePhoto }: StepProps) => (
  <FormCard
    title="照片"
    hint={`0–${MAX_PHOTOS} 张，建议至少 3 张。上传时会去掉拍摄位置和设备信息，照片只给审核人员看，采纳后才会用在路线里。`}
  >
    <View style={styles.tiles}>
      {photos.map((photo, index) => (
        <View key={photo.key} style={styles.cell}>
          <View style={styles.tile}>
            <PhotoPicture photo={photo} />
          </View>
          <Pressable
            role="button"
            aria-label={`删掉第 ${index + 1} 张照片`}
            hitSlop={8}
            onPress={() => removePhoto(photo)}
            style={styles.remove}
          >
            <Glyph name="close" size={16} color="#FFFFFF" />
          </Pressable>
        </View>
      ))}
      {photos.length < MAX_PHOTOS ? (
        <View style={styles.cell}>
          <Tappable
            aria-label="添加照片"
            disabled={busy !== null}
            onPress={() => void addPhotos()}
            style={[styles.tile, styles.add]}
          >
            {busy === 'photo' ? (
              <ActivityIndicator color={palette.accent} />
            ) : (
              <Glyph name="add" size={26} color={palette.accentText} />
            )}
            <Text style={formStyles.muted}>{busy === 'photo' ? '上传中' : `${photos.length}/${MAX_PHOTOS}`}</Text>
          </Tappable>
        </View>
      ) : null}
    </View>
    {photos.length > 0 ? (
      <Checkbox
        label="这些照片是我拍的，同意平台在 App 和官网使用"
        checked={photosOwned}
        onToggle={() => change({ photosOwned: !photosOwned })}
      />
    ) : null}
  </FormCard>
)

/** The phone's copy, as long as there is one. */
function PhotoPicture({ photo }: { photo: RouteDraftPhoto }) {
  // A draft photo may have no local path; `?? null` turns undefined into the null passed to the
  // hook.
  const uri = usePictureUri(photo.localUri ?? null)
  // Set when the image fails to load, and never set back. The list keys its tiles by `photo.key`,
  // so a photo with another key starts again with false.
  const [isGone, setGone] = useState(false)
  // An address alone doesn't prove that the file can be read, hence the second condition: after
  // `onError` the sign below takes the picture's place.
  if (uri && !isGone) return <Image source={{ uri }} style={styles.picture} onError={() => setGone(true)} />
  return (
    <>
      <Glyph name="image-outline" size={24} color={palette.textMuted} />
      <Text style={formStyles.muted}>已上传</Text>
    </>
  )
}

/**
 * Each cell pads its tile by 4, which makes gaps of 8, and the margin of -4 on `tiles` cancels the
 * padding at the outer edge. `remove` is placed from the cell's edge, so its 8 leaves 4 inside the
 * tile. It is 28 wide, and the `hitSlop` of 8 on each side brings the touch area to 44.
 */
const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', margin: -4 },
  cell: { width: '33.333%', aspectRatio: 1, padding: 4 },
  tile: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    overflow: 'hidden',
    borderRadius: 12,
    backgroundColor: palette.surfaceRaised,
  },
  add: { borderWidth: 1, borderStyle: 'dashed', borderColor: palette.accent, backgroundColor: palette.accentSoft },
  picture: { width: '100%', height: '100%' },
  remove: {
    position: 'absolute',
    top: 8,
    right: 8,
    width: 28,
    height: 28,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    backgroundColor: 'rgba(0, 0, 0, 0.6)',
  },
})
