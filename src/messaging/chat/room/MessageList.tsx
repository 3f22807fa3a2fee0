import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { FlatList, StyleSheet, View } from 'react-native'
import { copyText } from '@/platform/otherApps/clipboard'
import { READABLE_WIDTH } from '@/ui/screen/readableWidth'
import { type ChatMessage, showTimeAbove } from '../chatMessages'
import type { GroupMember } from '../chatRecords'
import { MessageRow } from './MessageRow'

interface MessageListProps {
  /** Oldest first. */
  messages: ChatMessage[]
  members: GroupMember[]
  onReport: (message: ChatMessage, name: string) => void
  /** Stands in place of the list while there is no message. */
  empty: ReactNode
}

/** A group can be busy: few rows at a time keep the page quick to the touch. */
const ROWS_AT_ONCE = 4
const SCREENS_DRAWN = 3

/** The newest message stands at the foot, and comes into view when it arrives. */
export function MessageList({ messages, members, onReport, empty }: MessageListProps) {
  const [openId, setOpenId] = useState<string | null>(null)
  const list = useRef<FlatList<ChatMessage>>(null)
  const newestFirst = useMemo(() => messages.toReversed(), [messages])
  const byUser = useMemo(() => new Map(members.map((member) => [member.userId, member])), [members])
  const newest = newestFirst[0]?.id

  useEffect(() => {
    if (newest) list.current?.scrollToOffset({ offset: 0, animated: false })
  }, [newest])

  const copy = useCallback((text: string) => void copyText(text), [])

  if (messages.length === 0) return <View style={styles.empty}>{empty}</View>
  return (
    <FlatList
      ref={list}
      inverted
      data={newestFirst}
      extraData={openId}
      keyExtractor={({ id }) => id}
      renderItem={({ item, index }) => (
        <MessageRow
          message={item}
          member={byUser.get(item.fromUserId)}
          hasTime={showTimeAbove(newestFirst[index + 1], item)}
          isOpen={item.id === openId}
          onOpen={setOpenId}
          onCopy={copy}
          onReport={onReport}
        />
      )}
      initialNumToRender={15}
      maxToRenderPerBatch={ROWS_AT_ONCE}
      windowSize={SCREENS_DRAWN}
      onScrollBeginDrag={() => setOpenId(null)}
      keyboardShouldPersistTaps="handled"
      style={styles.list}
      contentContainerStyle={styles.content}
    />
  )
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  // The list stands on its head: its end is the top.
  content: {
    flexGrow: 1,
    justifyContent: 'flex-end',
    width: '100%',
    maxWidth: READABLE_WIDTH,
    alignSelf: 'center',
    paddingVertical: 8,
  },
  empty: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 24 },
})
