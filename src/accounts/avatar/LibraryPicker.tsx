/*
 * Shows the library avatars in a grid for each series, with a count of the unlocked ones in the
 * heading. Grouping and order come from `groupLibraryBySeries`; the marks for current and picked
 * come from comparing ids, so nothing is remembered here. Locked avatars are dimmed but still
 * report their press, and the parent decides what follows, such as showing `LockedNotice`.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { CARD, EmptyState, palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { LibraryAvatarArt } from './AvatarPicture'
import { groupLibraryBySeries, type LibraryAvatar } from './avatarOptions'

interface LibraryPickerProps {
  library: LibraryAvatar[]
  /**
   * Above zero it adds a notice on top of the series; it doesn't tell which avatars are new.
   */
  newlyUnlocked: number
  /** The library avatar that the user has now. */
  currentId: string | null
  /**
   * The pick that isn't saved yet. It is independent of `currentId`, so one cell can carry both
   * marks or two cells one each.
   */
  pickedId: string | null
  /** Called for locked avatars too. */
  onPress: (avatar: LibraryAvatar) => void
}

export function LibraryPicker({ library, newlyUnlocked, currentId, pickedId, onPress }: LibraryPickerProps) {
  // Without this case an empty library would leave a blank tab, as there would be no series to
  // draw.
  if (library.length === 0) {
    return <EmptyState icon="images-outline" title="图鉴还是空的" body="图鉴头像还在准备中，先拼一个吧。" />
  }
  // Each heading counts its own items here, for example 1 / 3 with one of three unlocked. These
  // counts don't use the totals that the server may send for the whole library.
  return (
    <View style={styles.series}>
      {newlyUnlocked > 0 ? <Notice icon="sparkles-outline" text={`新解锁 ${newlyUnlocked} 个头像`} /> : null}
      {groupLibraryBySeries(library).map(({ series, label, items }) => (
        <View key={series} style={styles.group}>
          <Text role="heading" style={styles.heading}>
            {`${label} · ${items.filter((avatar) => avatar.unlocked).length} / ${items.length}`}
          </Text>
          <View style={styles.grid}>
            {items.map((avatar) => (
              <AvatarCell
                key={avatar.id}
                avatar={avatar}
                current={avatar.id === currentId}
                picked={avatar.id === pickedId}
                onPress={() => onPress(avatar)}
              />
            ))}
          </View>
        </View>
      ))}
    </View>
  )
}

/**
 * `unlockText` is an empty string when the server gave no reason, so `||` is needed here: `??`
 * would let the empty text through and the sentence would end at its colon.
 */
export const LockedNotice = ({ avatar }: { avatar: LibraryAvatar }) => (
  <Notice
    icon="lock-closed-outline"
    color={palette.warning}
    text={`「${avatar.title}」还没解锁：${avatar.unlockText || '暂未开放'}`}
  />
)

/**
 * Shared by the news of unlocked avatars and the locked notice; the `status` role marks the text
 * as a message for screen readers.
 */
function Notice({ icon, color = palette.accent, text }: { icon: GlyphName; color?: string; text: string }) {
  return (
    <View role="status" style={styles.notice}>
      <Glyph name={icon} size={16} color={color} />
      <Text style={styles.noticeText}>{text}</Text>
    </View>
  )
}

interface AvatarCellProps {
  avatar: LibraryAvatar
  current: boolean
  picked: boolean
  onPress: () => void
}

/**
 * A locked cell isn't disabled, since pressing it is how the user gets to read what unlocks it.
 * The label says that it is locked, because dimming and badge are only visible.
 */
function AvatarCell({ avatar, current, picked, onPress }: AvatarCellProps) {
  const { title, unlocked, thumbUrl, rarity } = avatar
  // The lock sits at the lower right and the checkmark at the upper right, so both fit on an
  // avatar that is current and locked at once.
  return (
    <Tappable
      aria-label={unlocked ? title : `${title}，未解锁`}
      aria-pressed={picked}
      onPress={onPress}
      style={[styles.cell, picked && styles.picked]}
    >
      <View>
        <LibraryAvatarArt uri={thumbUrl} rarity={rarity} size={62} dimmed={!unlocked} />
        {unlocked ? null : (
          <View style={[styles.badge, styles.locked]}>
            <Glyph name="lock-closed" size={11} color="#FFFFFF" />
          </View>
        )}
        {current ? (
          <View style={[styles.badge, styles.current]}>
            <Glyph name="checkmark" size={13} color="#FFFFFF" />
          </View>
        ) : null}
      </View>
      <Text numberOfLines={1} style={[styles.title, !unlocked && styles.lockedTitle]}>
        {title}
      </Text>
    </Tappable>
  )
}

/**
 * The cell has a transparent border from the start; picking only colours it, so the grid doesn't
 * shift.
 */
const styles = StyleSheet.create({
  series: { gap: 16 },
  group: { gap: 8 },
  heading: { fontSize: 13, fontWeight: '700', color: palette.textSoft },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  cell: {
    width: 76,
    alignItems: 'center',
    gap: 5,
    paddingVertical: 7,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: 'transparent',
  },
  picked: { borderColor: palette.accent, backgroundColor: palette.accentSoft },
  badge: {
    position: 'absolute',
    right: -2,
    width: 20,
    height: 20,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 10,
  },
  locked: { bottom: -2, backgroundColor: palette.borderStrong },
  current: { top: -2, backgroundColor: palette.success },
  title: { maxWidth: '100%', paddingHorizontal: 2, fontSize: 11, lineHeight: 15, color: palette.text },
  lockedTitle: { color: palette.textMuted },
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 12,
    paddingVertical: 9,
    borderRadius: 12,
    ...CARD,
  },
  noticeText: { flex: 1, fontSize: 13, lineHeight: 19, color: palette.text },
})
