import { useEffect, useEffectEvent } from 'react'
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native'
import { canChooseToUpload } from '@/capture/photos/journeyPhoto'
import { listCloudJourneyPhotos } from '@/capture/photos/photoApi'
import { usePhotoStore } from '@/capture/photos/photoStore'
import { signedInUserId } from '@/session/signedInUser'
import { formStyles } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { useLoaded } from '@/ui/loading/useLoaded'
import { palette } from '@/ui/theme'
import { ServerPicture } from '../ServerPicture'
import { MAX_STORY_PHOTOS } from '../story/blocks/storyEditing'

interface StoryPhotoPickerProps {
  accessToken: string
  eventId: string
  /** Null for all stages. */
  stageId: string | null
  selected: string[]
  onChange: (ids: string[]) => void
}

/** The user's photos in the cloud, the starred ones chosen at first. */
export function StoryPhotoPicker({ accessToken, eventId, stageId, selected, onChange }: StoryPhotoPickerProps) {
  const { data: photos, error } = useLoaded(
    `story-photos ${eventId} ${stageId} ${signedInUserId()}`,
    () => listCloudJourneyPhotos(accessToken, { eventId, stageId }),
    '',
    { isKept: true },
  )
  const unsent = usePhotoStore(
    ({ records }) =>
      records.filter(
        (photo) =>
          photo.eventId === eventId && (stageId === null || photo.stageId === stageId) && canChooseToUpload(photo),
      ).length,
  )
  const choose = useEffectEvent(onChange)
  useEffect(() => {
    const starred = (photos ?? []).filter((photo) => photo.starred).map(({ id }) => id)
    choose(starred.slice(0, MAX_STORY_PHOTOS))
  }, [photos])

  const hasFailed = error !== null && !photos
  if (!photos && !hasFailed) return null
  if (photos?.length === 0 && unsent === 0) return null

  function toggle(id: string) {
    if (selected.includes(id)) onChange(selected.filter((one) => one !== id))
    else if (selected.length < MAX_STORY_PHOTOS) onChange([...selected, id])
  }

  return (
    <View style={styles.picker}>
      <View style={styles.head}>
        <Text style={formStyles.label}>放进故事的照片</Text>
        {photos?.length ? (
          <Text style={formStyles.muted}>{`已选 ${selected.length} / ${photos.length} 张`}</Text>
        ) : null}
      </View>
      {photos?.length ? (
        <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.photos}>
          {photos.map(({ id, thumbUrl, requiresAuth }) => {
            const isChosen = selected.includes(id)
            return (
              <Pressable
                key={id}
                role="checkbox"
                aria-checked={isChosen}
                aria-label={isChosen ? '不放进故事' : '放进故事'}
                onPress={() => toggle(id)}
                style={[styles.photo, isChosen && styles.chosen]}
              >
                <ServerPicture url={thumbUrl} requiresAuth={requiresAuth} accessToken={accessToken} />
                {isChosen ? (
                  <View style={styles.check}>
                    <Glyph name="checkmark" size={14} color={palette.onAccent} />
                  </View>
                ) : null}
              </Pressable>
            )
          })}
        </ScrollView>
      ) : null}
      {hasFailed ? <Text style={formStyles.muted}>照片列表没加载出来，这次先不放照片，写完也能再插。</Text> : null}
      {unsent > 0 ? (
        <Text style={formStyles.muted}>{`手机里还有 ${unsent} 张没上传，想放进故事请先在赛段小结页勾选上传。`}</Text>
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  picker: { gap: 8 },
  head: { flexDirection: 'row', justifyContent: 'space-between', gap: 8 },
  photos: { gap: 8 },
  photo: {
    width: 64,
    height: 64,
    overflow: 'hidden',
    borderRadius: 10,
    borderWidth: 2,
    borderColor: 'transparent',
    backgroundColor: palette.surfaceRaised,
  },
  chosen: { borderColor: palette.accent },
  check: {
    position: 'absolute',
    top: 2,
    right: 2,
    width: 20,
    height: 20,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 10,
    backgroundColor: palette.accent,
  },
})
