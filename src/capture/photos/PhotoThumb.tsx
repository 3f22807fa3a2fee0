/*
 * Shows one journey photo as a small square that opens on a press, with marks for its upload state
 * and its star, and a checkbox when it can be chosen for upload. It keeps no choice of its own:
 * `chosen` comes from the parent, which hears of a press through `onToggle`.
 */
import { Image, Pressable, StyleSheet, View } from 'react-native'
import { usePictureUri } from '@/platform/pictures/pictureFiles'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import { canChooseToUpload, type JourneyPhoto } from './journeyPhoto'

/**
 * The status decides first, so consent counts only for a photo that is neither uploaded nor
 * rejected. With consent and no cloud deletion it shows as waiting; otherwise it gets no badge.
 */
function badgeOf({ status, consentAt, cloudDeleted }: JourneyPhoto): { icon: GlyphName; color: string } | null {
  if (status === 'uploaded') return { icon: 'cloud-done', color: palette.success }
  if (status === 'rejected') return { icon: 'alert-circle', color: palette.danger }
  return consentAt && !cloudDeleted ? { icon: 'cloud-upload-outline', color: palette.warning } : null
}

interface PhotoThumbProps {
  photo: JourneyPhoto
  /** "第 3 张" */
  name: string
  chosen: boolean
  onToggle: () => void
  onOpen: () => void
}

export function PhotoThumb({ photo, name, chosen, onToggle, onOpen }: PhotoThumbProps) {
  const uri = usePictureUri(photo.localUri)
  const badge = badgeOf(photo)
  // The checkbox is a sibling of the picture's button and lies over its corner, so ticking it
  // doesn't open the photo. Without a uri the raised background stands in for the picture.
  return (
    <View>
      <Tappable aria-label={`看照片，${name}`} onPress={onOpen} style={[styles.thumb, chosen && styles.chosen]}>
        {uri ? <Image source={{ uri }} style={styles.picture} /> : null}
        {badge ? (
          <View style={[styles.mark, styles.badge]}>
            <Glyph name={badge.icon} size={14} color={badge.color} />
          </View>
        ) : null}
        {photo.starred ? (
          <View style={[styles.mark, styles.star]}>
            <Glyph name="star" size={12} color={GOLD} />
          </View>
        ) : null}
      </Tappable>
      {canChooseToUpload(photo) ? (
        <Pressable
          role="checkbox"
          aria-checked={chosen}
          aria-label={chosen ? '取消选择这张' : '选择这张上传'}
          onPress={onToggle}
          hitSlop={{ top: 6, right: 6 }}
          style={styles.choice}
        >
          <View style={[styles.box, chosen && styles.checked]}>
            {chosen ? <Glyph name="checkmark" size={14} color={palette.onAccent} /> : null}
          </View>
        </Pressable>
      ) : null}
    </View>
  )
}

/**
 * Declared below the component that uses them, which works because they are read at render, after
 * the module has run.
 */
const GOLD = '#F5B301'
const SIZE = 60

/**
 * The border is there, transparent, even when not chosen, so choosing changes its colour and moves
 * nothing: 60 less 2 on either side leaves 56 for the picture. Badge, star and checkbox each have
 * their own corner.
 */
const styles = StyleSheet.create({
  thumb: {
    width: SIZE,
    height: SIZE,
    overflow: 'hidden',
    borderRadius: 10,
    borderWidth: 2,
    borderColor: 'transparent',
    backgroundColor: palette.surfaceRaised,
  },
  chosen: { borderColor: palette.accent },
  picture: { width: '100%', height: '100%' },
  mark: {
    position: 'absolute',
    padding: 2,
    borderRadius: 9,
    backgroundColor: palette.surface,
  },
  badge: { right: 2, bottom: 2 },
  star: { left: 2, bottom: 2 },
  choice: { position: 'absolute', top: 0, right: 0, padding: 4 },
  box: {
    width: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 11,
    borderWidth: 1.5,
    borderColor: '#FFFFFF',
    backgroundColor: 'rgba(0, 0, 0, 0.35)',
  },
  checked: { backgroundColor: palette.accent },
})
