/*
 * Lays out the top of the profile from its props alone: the avatar on the left, and name, tags and
 * signature beside it. Two separate presses lead out of it, one on the avatar and one on the edit
 * button, and both are left to the caller.
 */
import { StyleSheet, Text, View } from 'react-native'
import { UserAvatar } from '@/accounts/avatar/AvatarPicture'
import type { AvatarView } from '@/accounts/avatar/avatarView'
import { Glyph } from '@/ui/Glyph'
import { palette, SmallTag } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'

interface ProfileHeaderProps {
  avatar: AvatarView | null
  name: string
  userId: string
  roleLabel: string
  /**
   * Null leaves the role as the only tag.
   */
  title: string | null
  /**
   * Null shows an invitation to write a signature, in the muted colour.
   */
  bio: string | null
  onChangeAvatar: () => void
  onEdit: () => void
}

export function ProfileHeader({
  avatar,
  name,
  userId,
  roleLabel,
  title,
  bio,
  onChangeAvatar,
  onEdit,
}: ProfileHeaderProps) {
  // The camera mark lies inside the avatar's press area, so a tap on it counts as a tap on the
  // picture; hitSlop widens that area by 6 on each side.
  return (
    <View style={styles.header}>
      <Tappable aria-label="换头像" hitSlop={6} onPress={onChangeAvatar}>
        <UserAvatar avatar={avatar} name={name} userId={userId} size={72} ring />
        <View style={styles.camera}>
          <Glyph name="camera-reverse-outline" size={13} color="#FFFFFF" />
        </View>
      </Tappable>
      <View style={styles.body}>
        <View style={styles.nameLine}>
          <Text role="heading" numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          <Tappable onPress={onEdit} style={styles.edit}>
            <Glyph name="create-outline" size={15} color={palette.textSoft} />
            <Text style={styles.editLabel}>编辑</Text>
          </Tappable>
        </View>
        <View style={styles.tags}>
          <SmallTag label={roleLabel} />
          {title ? <SmallTag tone="accent" label={title} /> : null}
        </View>
        <Text numberOfLines={2} style={[styles.bio, !bio && styles.noBio]}>
          {bio ?? '还没有签名，点「编辑」写一句'}
        </Text>
      </View>
    </View>
  )
}

/**
 * The edit button makes the name's line at least 44 high, where the text needs 30. The vertical
 * margin of -7 takes the other 14 back, 7 above and 7 below, so the gaps to the neighbours look as
 * if the line were 30 high. Change the button's height, the name's line height and this margin
 * together. The camera mark is a circle because its radius of 12 is half its size, and its border
 * in the page colour sets it off from the avatar.
 */
const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  camera: {
    position: 'absolute',
    right: -3,
    bottom: -3,
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    borderWidth: 2,
    borderColor: palette.bg,
    backgroundColor: palette.accent,
  },
  body: { flex: 1, gap: 6 },
  // A finger needs more height than the name's line has.
  nameLine: { flexDirection: 'row', alignItems: 'center', gap: 10, marginVertical: -7 },
  name: { flex: 1, fontSize: 22, lineHeight: 30, fontWeight: '800', color: palette.text },
  edit: { minWidth: 44, minHeight: 44, flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: 4 },
  editLabel: { fontSize: 13, lineHeight: 18, fontWeight: '700', color: palette.textSoft },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  // Small enough for the longest signature to fit its two lines on a narrow phone.
  bio: { fontSize: 12, lineHeight: 18, color: palette.textSoft },
  noBio: { color: palette.textMuted },
})
