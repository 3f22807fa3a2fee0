/*
 * Draws the input of a group's page. The text lives in the chat store as the group's draft, and
 * the button gives `send` only the user and the group, as it reads the draft there itself. Its
 * progress and error come back through `outgoing`. This way the text outlives the component, and
 * `takeIn` can remove the sent part while more is being typed.
 */
import { useState } from 'react'
import { StyleSheet, TextInput, View } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { FormError } from '@/ui/form/FormError'
import { Glyph } from '@/ui/Glyph'
import { READABLE_WIDTH } from '@/ui/screen/readableWidth'
import { Tappable } from '@/ui/Tappable'
import { characterCount } from '@/ui/texts/counts'
import { palette } from '@/ui/theme'
import { NOTHING_SENT, useChatStore } from '../chatStore'
import { CHAT_TEXT_MAX, TOO_LONG } from '../chatTexts'
import { send } from './messages'

interface InputBarProps {
  user: SignedInUser
  groupId: string
  /**
   * While false, nothing can be typed or sent, and an earlier sending error is hidden.
   */
  isReady: boolean
}

/**
 * Both follow from the input's style: a line of 22 with a padding of 10 and a border of 1 above
 * and below gives 44, and five lines give 110 + 22 = 132. Change them together.
 */
const ONE_LINE = 44
const FIVE_LINES = 132

/** Reads what is typed from the store by itself, so that each key draws nothing but the input. */
export function InputBar({ user, groupId, isReady }: InputBarProps) {
  // The content's height as last reported, kept between the two limits when drawn: 90 stays 90,
  // 300 becomes 132. An empty input ignores it, so it falls back to one line when the draft is
  // cleared.
  const [height, setHeight] = useState(ONE_LINE)
  const value = useChatStore((state) => state.drafts[groupId] ?? '')
  const { isSending, error } = useChatStore((state) => state.outgoing[groupId] ?? NOTHING_SENT)
  const isOff = isSending || !isReady || value.trim() === ''
  const length = characterCount(value)
  // Told at the limit itself and not beyond it, because `maxLength` stops the typing there.
  const problem = length >= CHAT_TEXT_MAX ? TOO_LONG : isReady ? error : null
  return (
    <>
      {problem ? (
        <View style={styles.error}>
          <FormError text={problem} />
        </View>
      ) : null}
      <View style={styles.bar}>
        <TextInput
          aria-label="消息"
          multiline
          value={value}
          onChangeText={(text) => useChatStore.getState().setDraft(groupId, text)}
          // The field counts an emoji twice.
          maxLength={CHAT_TEXT_MAX + value.length - length}
          editable={isReady}
          placeholder={isReady ? '说点什么…' : '正在连接…'}
          placeholderTextColor={palette.textMuted}
          onContentSizeChange={({ nativeEvent }) => setHeight(nativeEvent.contentSize.height)}
          style={[styles.input, { height: value ? Math.min(FIVE_LINES, Math.max(ONE_LINE, height)) : ONE_LINE }]}
        />
        <Tappable
          aria-label="发送"
          disabled={isOff}
          onPress={() => void send(user, groupId)}
          style={[styles.send, isOff && styles.off]}
        >
          <Glyph name="arrow-up" size={22} color={palette.onAccent} />
        </Tappable>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  error: { gap: 8, paddingHorizontal: 16, paddingTop: 8 },
  bar: {
    width: '100%',
    maxWidth: READABLE_WIDTH,
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 10,
    paddingHorizontal: 12,
    paddingVertical: 8,
  },
  input: {
    flex: 1,
    minWidth: 0,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 22,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    fontSize: 16,
    lineHeight: 22,
    textAlignVertical: 'center',
    color: palette.text,
    backgroundColor: palette.bg,
  },
  send: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: palette.accent,
  },
  off: { opacity: 0.4 },
})
