/*
 * Shows a journey's photos as a grid and saves them to the album through the photo store. The text
 * that a save returns and the messages of `AlbumSwitch` share one state, so the later one replaces
 * the earlier. Whether everything is saved is worked out from the `photos` prop, so the button
 * changes only when the parent passes updated photos.
 */
import { useState } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'
import { AlbumSwitch } from '@/capture/photos/AlbumSwitch'
import { usePictureUri } from '@/platform/pictures/pictureFiles'
import type { FilePlace } from '@/platform/storage/byteFiles'
import { Panel, palette, SecondaryButton } from '@/ui/screenKit'
import type { ExplorePhoto } from '../photos/explorePhoto'
import { useExplorePhotoStore } from '../photos/explorePhotoStore'

/**
 * Three rows of three. With twelve photos the grid shows nine, while the title counts twelve and
 * saving covers all twelve.
 */
const PHOTOS_SHOWN = 9

/** What was photographed on the way, and its way into the album, from where a story takes its pictures. */
export function TripPhotos({ photos }: { photos: readonly ExplorePhoto[] }) {
  const [isSaving, setSaving] = useState(false)
  const [message, setMessage] = useState<string | null>(null)
  // `every` is true for an empty list, which would read as all saved; `ResultPage` renders this
  // panel only when there are photos.
  const areSaved = photos.every(({ savedToAlbum }) => savedToAlbum)

  // Passes the ids of all photos, including those beyond the grid and those saved earlier. The old
  // message is cleared first, so it doesn't stand beside a save that is still running.
  async function save() {
    setSaving(true)
    setMessage(null)
    setMessage(await useExplorePhotoStore.getState().saveToAlbum(photos.map(({ id }) => id)))
    setSaving(false)
  }

  return (
    <Panel title={`这一路拍的 · ${photos.length} 张`}>
      <View style={styles.photos}>
        {photos.slice(0, PHOTOS_SHOWN).map(({ id, localUri }) => (
          <Thumbnail key={id} place={localUri} />
        ))}
      </View>
      <SecondaryButton
        label={isSaving ? '正在存…' : areSaved ? '都在相册里了' : '存到相册'}
        icon="download-outline"
        disabled={isSaving || areSaved}
        onPress={() => void save()}
      />
      {message ? (
        <Text role="status" style={styles.message}>
          {message}
        </Text>
      ) : null}
      <AlbumSwitch onMessage={setMessage} />
    </Panel>
  )
}

/**
 * A component of its own because each picture needs its own hook call, and hooks can't run in a
 * loop whose length varies.
 */
function Thumbnail({ place }: { place: FilePlace }) {
  // Without a uri the image gets no source, and the tile shows just its background colour.
  const uri = usePictureUri(place)
  return (
    <View style={styles.photo}>
      <Image source={uri ? { uri } : undefined} resizeMode="cover" style={styles.picture} />
    </View>
  )
}

/**
 * Each tile has a padding of 3, which leaves gaps of 6 between pictures. The grid's margin of -3
 * cancels it at the outer edge, so the pictures line up with the panel's other content.
 */
const styles = StyleSheet.create({
  photos: { flexDirection: 'row', flexWrap: 'wrap', margin: -3 },
  photo: { width: '33.333%', aspectRatio: 1, padding: 3 },
  picture: { width: '100%', height: '100%', borderRadius: 10, backgroundColor: palette.surfaceRaised },
  message: { fontSize: 13, lineHeight: 20, color: palette.textSoft },
})
