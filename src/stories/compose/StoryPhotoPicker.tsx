/*
 * Lets the user choose which cloud photos go into a story and offers upload cards for tracks whose
 * photos are still on the phone. The choice itself belongs to the owner, who gets the whole new
 * list through `onChange`. Two sources are joined: the list from the server and the records in the
 * local photo store. When the store shows one more uploaded photo, the server's list is loaded
 * again, and whatever is new in it joins the choice.
 */
import { useEffect, useEffectEvent, useRef } from 'react'
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native'
import { canChooseToUpload } from '@/capture/photos/journeyPhoto'
import { type CloudJourneyPhoto, listCloudJourneyPhotos } from '@/capture/photos/photoApi'
import { usePhotoStore } from '@/capture/photos/photoStore'
import { TrackPhotosCard } from '@/capture/photos/TrackPhotosCard'
import { formStyles, LabelledChoice } from '@/ui/formKit'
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
  /** Null before the first choice. */
  selected: string[] | null
  onChange: (ids: string[]) => void
}

/** The user's photos in the cloud, the starred ones chosen at first. Those that are still on the phone can follow. */
export function StoryPhotoPicker({ accessToken, eventId, stageId, selected: chosen, onChange }: StoryPhotoPickerProps) {
  // `chosen` is kept beside this, because null and an empty list differ: null still allows the
  // starred photos to be preselected, while an empty list is a choice that must be respected.
  const selected = chosen ?? []
  const {
    data: photos,
    error,
    reload,
  } = useLoaded(
    `story-photos ${eventId} ${stageId}`,
    () => listCloudJourneyPhotos(accessToken, { eventId, stageId }),
    '',
    { answer: 'held' },
  )
  const records = usePhotoStore((state) => state.records)
  // The store may hold photos of other events and stages. A null `stageId` takes in the whole
  // event.
  const own = records.filter((photo) => photo.eventId === eventId && (stageId === null || photo.stageId === stageId))
  const unsent = own.filter(canChooseToUpload).length
  const sent = own.filter(({ status }) => status === 'uploaded').length
  // A track is listed once however many photos it has waiting, and it drops out when the last of
  // them is uploaded.
  const drives = [...new Set(own.filter(({ status }) => status !== 'uploaded').map(({ trackId }) => trackId))]

  // Starts at the present count, so that photos uploaded earlier don't cause a second load when
  // the picker opens. Going from 2 to 3 reloads; a fall to 1 only lowers the mark, so that the
  // next rise is noticed.
  const knownSent = useRef(sent)
  useEffect(() => {
    if (sent > knownSent.current) void reload()
    knownSent.current = sent
  }, [sent, reload])

  // The ids of the last list that was shown, null until the first one arrives. This tells a first
  // list from a later one.
  const knownIds = useRef<string[] | null>(null)
  // An effect event sees the latest `selected` and `chosen` without making them dependencies. The
  // effect below thus runs for a new list and not after every tap.
  const choose = useEffectEvent((shown: CloudJourneyPhoto[] | null) => {
    if (!shown) return
    const before = knownIds.current
    knownIds.current = shown.map(({ id }) => id)
    // Photos that were uploaded from this page are meant for the story.
    const added = shown.filter(({ id, starred }) => (before ? !before.includes(id) : starred && chosen === null))
    // If the first list has a starred 'a' and a plain 'b', the choice becomes ['a']. When 'c'
    // turns up later it is added even without a star, while an 'a' that was unticked meanwhile
    // stays out, being known already. What exceeds the maximum is cut from the end, so earlier
    // choices win.
    onChange([...selected, ...added.map(({ id }) => id)].slice(0, MAX_STORY_PHOTOS))
  })
  useEffect(() => choose(photos), [photos])

  // A failed reload doesn't count while an older list can still be shown.
  const hasFailed = error !== null && !photos
  if (!photos && !hasFailed) return null
  // With nothing in the cloud and nothing left to upload, the whole section is hidden. After a
  // failed load `photos` isn't an empty list, so the notice about the failure still appears.
  if (photos?.length === 0 && drives.length === 0) return null

  // At the maximum a tap on another photo does nothing, but a chosen one can still be removed.
  function toggle(id: string) {
    if (selected.includes(id)) onChange(selected.filter((one) => one !== id))
    else if (selected.length < MAX_STORY_PHOTOS) onChange([...selected, id])
  }

  return (
    <LabelledChoice
      label="放进故事的照片"
      note={photos?.length ? `已选 ${selected.length} / ${photos.length} 张` : undefined}
    >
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
        <Text style={formStyles.muted}>{`手机里还有 ${unsent} 张没上传，想放进故事请先在下面勾选上传。`}</Text>
      ) : null}
      {drives.map((trackId) => (
        <TrackPhotosCard key={trackId} trackId={trackId} accessToken={accessToken} />
      ))}
    </LabelledChoice>
  )
}

const styles = StyleSheet.create({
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
