/*
 * Shows the large picture at the head of the avatar choice, in three forms: composed from parts,
 * taken from the library, or the one in use now. The first two are wrapped in a spring that reacts
 * when a text naming the choice changes; the current avatar stands still.
 */
import { type ReactNode, useEffect, useRef } from 'react'
import { Animated, StyleSheet, Text, View } from 'react-native'
import { palette } from '@/ui/screenKit'
import { ComposedAvatarArt, LibraryAvatarArt, UserAvatar } from './AvatarPicture'
import { type LibraryAvatar, RARITY_LABELS } from './avatarOptions'
import type { AvatarView, ComposedAvatar } from './avatarView'

const SIZE = 140

/**
 * The trigger joins the codes of all three parts, so changing any one of them sets off the spring.
 * The art is 132 wide, which is 140 less the ring's 4 on either side.
 */
export const ComposedPreview = ({ avatar }: { avatar: ComposedAvatar }) => (
  <Springy trigger={`${avatar.vehicle.code} ${avatar.terrain.code} ${avatar.palette.code}`}>
    <View style={styles.ring}>
      <View style={styles.art}>
        <ComposedAvatarArt avatar={avatar} size={SIZE - 8} />
      </View>
    </View>
  </Springy>
)

/**
 * Prefers the large image and falls back to the small one, the other way round from the small
 * avatars.
 */
export const LibraryPreview = ({ avatar }: { avatar: LibraryAvatar }) => (
  <View style={styles.library}>
    <Springy trigger={avatar.id}>
      <LibraryAvatarArt uri={avatar.largeUrl ?? avatar.thumbUrl} rarity={avatar.rarity} size={SIZE} />
    </Springy>
    <View style={styles.titleLine}>
      <Text style={styles.title}>{avatar.title}</Text>
      <Text style={styles.rarity}>{RARITY_LABELS[avatar.rarity]}</Text>
    </View>
    {avatar.description ? (
      <Text numberOfLines={2} style={styles.description}>
        {avatar.description}
      </Text>
    ) : null}
  </View>
)

export const CurrentAvatar = (props: { avatar: AvatarView | null; name: string | null; userId: string }) => (
  <UserAvatar {...props} size={SIZE} ring />
)

/** Gives a little with every change, so that a choice is felt and not only seen. */
function Springy({ trigger, children }: { trigger: string; children: ReactNode }) {
  // Kept in a ref so that one value lives through all renders; a new one each time would lose the
  // running animation.
  const scale = useRef(new Animated.Value(1)).current
  const shownTrigger = useRef(trigger)
  useEffect(() => {
    // The effect also runs on mount, where the remembered trigger equals the current one. Nothing
    // moves until the first real change.
    if (shownTrigger.current === trigger) return
    shownTrigger.current = trigger
    // Jumps to nine tenths and springs back to full size. Setting the value stops an animation
    // still running, so quick choices start afresh.
    scale.setValue(0.9)
    Animated.spring(scale, { toValue: 1, friction: 4, tension: 120, useNativeDriver: false }).start()
  }, [trigger, scale])
  return <Animated.View style={{ transform: [{ scale }] }}>{children}</Animated.View>
}

const styles = StyleSheet.create({
  ring: {
    width: SIZE,
    height: SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: SIZE / 2,
    borderWidth: 4,
    borderColor: palette.accent,
    // No seam between ring and picture.
    backgroundColor: palette.accent,
  },
  art: { overflow: 'hidden', borderRadius: SIZE / 2 },
  library: { alignItems: 'center', gap: 6 },
  titleLine: { flexDirection: 'row', alignItems: 'baseline', gap: 8 },
  title: { fontSize: 16, lineHeight: 22, fontWeight: '800', color: palette.text },
  rarity: { fontSize: 12, fontWeight: '700', color: palette.textMuted },
  description: { textAlign: 'center', fontSize: 13, lineHeight: 19, color: palette.textSoft },
})
