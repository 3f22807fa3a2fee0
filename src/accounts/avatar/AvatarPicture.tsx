/*
 * Draws a user's round picture from whichever source there is: a library image, a drawing composed
 * of parts, or an initial letter. The last two share one round frame that clips them, while a
 * library image brings its own frame with a ring in the colour of its rarity. The vector shapes
 * are exported on their own as well, and draw nothing for a path that fails the check.
 */
import { Image, StyleSheet, View } from 'react-native'
import Svg, { Circle, Path, Rect } from 'react-native-svg'
import { isDrawablePath } from '@/platform/pictures/vectorPath'
import { FixedText } from '@/ui/FixedText'
import { palette } from '@/ui/theme'
import { RARITY_RING, type Rarity } from './avatarOptions'
import { type AvatarView, type ComposedAvatar, initialAvatar } from './avatarView'

interface UserAvatarProps {
  /**
   * Null leads to the initial letter.
   */
  avatar: AvatarView | null
  /** The name and the id that the initial letter and its colour come from. */
  name: string | null
  userId: string | null
  size?: number
  /** The brand's ring. A library avatar has the ring of its rarity instead. */
  ring?: boolean
}

/** A user's round picture, wherever one is shown. */
export function UserAvatar({ avatar, name, userId, size = 56, ring = false }: UserAvatarProps) {
  // Returns before the shared frame, so the ring setting has no effect here. The small image comes
  // first, the large one only when there is none.
  if (avatar?.kind === 'library') {
    const { thumbUrl, largeUrl, rarity } = avatar.library
    return <LibraryAvatarArt uri={thumbUrl ?? largeUrl} rarity={rarity} size={size} />
  }
  return (
    <View style={[styles.round, circle(size)]}>
      {avatar ? (
        <ComposedAvatarArt avatar={avatar.composed} size={size} />
      ) : (
        <Initial {...initialAvatar(name, userId)} size={size} />
      )}
      {ring ? <View style={[styles.over, circle(size), styles.brandRing]} /> : null}
    </View>
  )
}

function Initial({ letter, color, size }: { letter: string; color: string; size: number }) {
  // The letter grows with the picture: at the default size of 56 it is 24 high, from 23.52.
  return (
    <View style={[styles.initial, { width: size, height: size, backgroundColor: color }]}>
      <FixedText style={[styles.letter, { fontSize: Math.round(size * 0.42) }]}>{letter}</FixedText>
    </View>
  )
}

/** The square drawing of a composed avatar; what holds it makes it round. */
export function ComposedAvatarArt({ avatar, size }: { avatar: ComposedAvatar; size: number }) {
  // Renamed because the theme's palette is imported under the same name. The coordinates below
  // count in the 100 by 100 view box, so the drawing scales with the size.
  const { vehicle, terrain, palette: colors } = avatar
  return (
    <Svg width={size} height={size} viewBox="0 0 100 100">
      <Rect width={100} height={100} fill={colors.sky} />
      <Circle cx={72} cy={28} r={8} fill={colors.sun} />
      <TerrainShape path={terrain.path} color={colors.ground} />
      <VehicleShape path={vehicle.path} lineWidth={3.4} />
    </Svg>
  )
}

export const TerrainShape = ({ path, color }: { path: string; color: string }) =>
  isDrawablePath(path) ? <Path d={path} fill={color} /> : null

/**
 * The line width counts in the units of the surrounding view box: 3.4 in a picture of 56 comes to
 * about 1.9 on screen.
 */
export const VehicleShape = ({ path, lineWidth }: { path: string; lineWidth: number }) =>
  isDrawablePath(path) ? (
    <Path d={path} fill="none" stroke="#FFFFFF" strokeWidth={lineWidth} strokeLinecap="round" strokeLinejoin="round" />
  ) : null

interface LibraryAvatarArtProps {
  /**
   * Null shows a plain disc in place of the image, inside the same ring.
   */
  uri: string | null
  rarity: Rarity
  size: number
  /** For an avatar that the user doesn't own. */
  dimmed?: boolean
}

export function LibraryAvatarArt({ uri, rarity, size, dimmed = false }: LibraryAvatarArtProps) {
  // A 24th of the size, but at least 2: a size of 56 gives 2, a size of 140 gives 6.
  const ring = Math.max(2, Math.round(size / 24))
  const isMemorial = rarity === 'memorial'
  // The border lies within the width, so it is taken off on both sides. At 140 that leaves 128.
  const inner = size - 2 * ring
  // A memorial avatar gives up another ring's width on each side for its second, thin ring: 116 at
  // a size of 140. The thin ring is laid over at the full 128, which leaves a gap between it and
  // the image.
  const content = circle(isMemorial ? inner - 2 * ring : inner)
  return (
    <View style={[styles.round, styles.library, circle(size), { borderWidth: ring, borderColor: RARITY_RING[rarity] }]}>
      {uri ? (
        <Image source={{ uri }} accessible={false} style={[content, dimmed && styles.dimmed]} />
      ) : (
        <View style={[content, styles.missing]} />
      )}
      {isMemorial ? <View style={[styles.over, circle(inner), styles.memorialRing]} /> : null}
    </View>
  )
}

/**
 * Half the size as radius turns the square into a circle, so frame, image and rings stay
 * concentric when all of them use this.
 */
const circle = (size: number) => ({ width: size, height: size, borderRadius: size / 2 })

const styles = StyleSheet.create({
  round: { overflow: 'hidden', flexShrink: 0, backgroundColor: '#1F1F1F' },
  over: { position: 'absolute', top: 0, left: 0, pointerEvents: 'none' },
  brandRing: { borderWidth: 2, borderColor: '#FF5A1F' },
  initial: { alignItems: 'center', justifyContent: 'center' },
  letter: { fontWeight: '800', color: '#FFFFFF' },
  library: { alignItems: 'center', justifyContent: 'center' },
  dimmed: { opacity: 0.32 },
  missing: { backgroundColor: palette.border },
  memorialRing: { borderWidth: 1, borderColor: RARITY_RING.memorial },
})
