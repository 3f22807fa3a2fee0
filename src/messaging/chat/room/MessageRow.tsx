/*
 * Draws one message of a group's chat: a time above it if asked for, then either a plain system
 * line or an avatar with its bubble, menu and failure note. The row has no state of its own. A
 * long press sends the message's id up through `onOpen`, the list keeps that one id and gives
 * `isOpen` back to the row it belongs to, so opening a second menu closes the first.
 */
import { memo } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { CARD, palette, SmallTag } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import type { ChatMessage } from '../chatMessages'
import type { GroupMember } from '../chatRecords'
import { formatChatTime } from '../chatTexts'
import { MemberAvatar } from '../MemberAvatar'
import { workVehicleStyle } from '../workVehicles'

export interface MessageRowProps {
  message: ChatMessage
  /** Absent for a sender who isn't in the group. */
  member?: GroupMember
  /**
   * Decided by the list, since it takes the message before this one to know.
   */
  hasTime: boolean
  /** The message's menu is open. */
  isOpen: boolean
  /** Opens a message's menu; null closes the open one. */
  onOpen: (id: string | null) => void
  onCopy: (text: string) => void
  onReport: (message: ChatMessage, name: string) => void
}

/**
 * Held this long, a press opens the menu; a shorter one closes whichever is open.
 */
const LONG_PRESS_MS = 350

/**
 * `memo` compares the props one by one, so the handlers must stay the same between renders of the
 * list. Then opening a menu redraws only the rows whose `isOpen` changes; a function made anew
 * each time would undo that.
 */
export const MessageRow = memo(function MessageRow({ message, member, hasTime, ...menu }: MessageRowProps) {
  const { kind, mine, text, time, status, fromUserId } = message
  // The member's record goes first; the name that came with the message serves for a sender who
  // has no record. A report carries the same name.
  const name = member?.nickname ?? message.nick
  return (
    <View testID="message" style={styles.row}>
      {hasTime ? <Text style={styles.time}>{formatChatTime(time)}</Text> : null}
      {kind === 'system' ? (
        <Text style={styles.time}>{text}</Text>
      ) : (
        <View style={[styles.message, mine && styles.mine]}>
          <MemberAvatar member={member} size={36} fallbackName={name} fallbackUserId={fromUserId} />
          <View style={[styles.body, mine && styles.mineBody]}>
            {mine ? null : (
              <View style={styles.sender}>
                <Text numberOfLines={1} style={styles.name}>
                  {name}
                </Text>
                {member && member.role !== 'member' ? <RoleTag member={member} /> : null}
              </View>
            )}
            <Bubble message={message} {...menu} />
            {menu.isOpen ? <Menu message={message} name={name} {...menu} /> : null}
            {status === 'failed' ? <Text style={styles.failed}>没发出去</Text> : null}
          </View>
        </View>
      )}
    </View>
  )
})

function RoleTag({ member: { role, roleLabel, serviceRole } }: { member: GroupMember }) {
  // A service role's vehicle color is passed along with the tone; undefined leaves the tag with
  // the tone alone.
  const colors = serviceRole ? { color: '#FFFFFF', backgroundColor: workVehicleStyle(serviceRole).color } : undefined
  return <SmallTag label={roleLabel} tone={role === 'owner' ? 'accent' : 'warning'} colors={colors} />
}

/**
 * `message` and what the row spreads as `menu`, after `member` and `hasTime` are taken out.
 */
type MenuProps = Omit<MessageRowProps, 'member' | 'hasTime'>

function Bubble({ message: { id, kind, mine, text }, isOpen, onOpen }: MenuProps) {
  const words = <Text style={[styles.text, mine && styles.mineText]}>{text}</Text>
  const look = [styles.bubble, mine && styles.mineBubble, isOpen && styles.dimmed]
  // Only texts get the press handlers. Other kinds have no way to open the menu, and so can be
  // neither copied nor reported from here.
  if (kind !== 'text') return <View style={look}>{words}</View>
  return (
    <Pressable delayLongPress={LONG_PRESS_MS} onLongPress={() => onOpen(id)} onPress={() => onOpen(null)} style={look}>
      {words}
    </Pressable>
  )
}

/**
 * The user's own messages offer only the copy, as there is no point in reporting oneself.
 */
const Menu = ({ message, name, onOpen, onCopy, onReport }: MenuProps & { name: string }) => (
  <View style={styles.menu}>
    <Choice
      label="复制"
      onPress={() => {
        // The menu doesn't close by itself: without this the list would keep the id, and the
        // bubble would stay dimmed with the menu below it.
        onOpen(null)
        onCopy(message.text)
      }}
    />
    {message.mine ? null : (
      <Choice
        label="举报"
        isDanger
        onPress={() => {
          onOpen(null)
          onReport(message, name)
        }}
      />
    )}
  </View>
)

const Choice = ({ label, isDanger, onPress }: { label: string; isDanger?: boolean; onPress: () => void }) => (
  <Tappable onPress={onPress} style={styles.choice}>
    <Text style={[styles.choiceLabel, isDanger && styles.danger]}>{label}</Text>
  </Tappable>
)

/**
 * The bubble's corner next to the avatar is 5 and the others are 16. The user's own row is
 * reversed, so `mineBubble` makes the top right one small and has to set the top left one back to
 * 16.
 */
const styles = StyleSheet.create({
  row: { gap: 10, paddingHorizontal: 14, paddingVertical: 7 },
  time: { alignSelf: 'center', fontSize: 12, lineHeight: 17, textAlign: 'center', color: palette.textMuted },
  message: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
  mine: { flexDirection: 'row-reverse' },
  body: { flexShrink: 1, maxWidth: '78%', alignItems: 'flex-start', gap: 4 },
  mineBody: { alignItems: 'flex-end' },
  sender: { maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { flexShrink: 1, fontSize: 12, lineHeight: 17, color: palette.textMuted },
  bubble: {
    maxWidth: '100%',
    paddingHorizontal: 13,
    paddingVertical: 9,
    borderRadius: 16,
    borderTopLeftRadius: 5,
    ...CARD,
    userSelect: 'none',
  },
  mineBubble: {
    borderTopLeftRadius: 16,
    borderTopRightRadius: 5,
    borderColor: palette.accent,
    backgroundColor: palette.accent,
  },
  dimmed: { opacity: 0.6 },
  text: { fontSize: 15, lineHeight: 22, color: palette.text },
  mineText: { color: '#FFFFFF' },
  menu: {
    flexDirection: 'row',
    borderRadius: 12,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.surfaceRaised,
  },
  choice: { minHeight: 44, justifyContent: 'center', paddingHorizontal: 18 },
  choiceLabel: { fontSize: 14, lineHeight: 20, fontWeight: '600', color: palette.text },
  danger: { color: palette.dangerText },
  failed: { fontSize: 12, lineHeight: 17, color: palette.dangerText },
})
