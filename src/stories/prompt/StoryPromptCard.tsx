import { Pressable, StyleSheet, Text, View } from 'react-native'
import { FittedText } from '@/ui/FittedText'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/theme'
import type { StoryPrompt } from './storyPrompt'

interface StoryPromptCardProps {
  prompt: StoryPrompt
  onWrite: () => void
  onDismiss: () => void
}

const titleOf = ({ stageLabel }: StoryPrompt) => `${stageLabel} 成绩已公布`

export const StoryPromptCard = ({ prompt, onWrite, onDismiss }: StoryPromptCardProps) => (
  <View style={styles.card}>
    <Pressable role="button" onPress={onWrite} style={({ pressed }) => [styles.main, pressed && styles.pressed]}>
      <View style={styles.tile}>
        <Glyph name="book-outline" size={20} color={palette.accentText} />
      </View>
      <View style={styles.texts}>
        <FittedText style={styles.title}>{titleOf(prompt)}</FittedText>
        <Text numberOfLines={2} style={styles.body}>
          把这一程写成故事：路线和过点都在，AI 先帮你起个稿
        </Text>
      </View>
      <Glyph name="chevron-forward" size={18} color={palette.accentText} />
    </Pressable>
    <Pressable role="button" aria-label="不再提醒" hitSlop={10} onPress={onDismiss} style={styles.close}>
      <Glyph name="close" size={18} color={palette.textMuted} />
    </Pressable>
  </View>
)

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingRight: 12,
    borderRadius: 18,
    borderWidth: 1,
    borderColor: palette.accent,
    backgroundColor: palette.accentSoft,
  },
  main: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 14, paddingLeft: 12 },
  pressed: { opacity: 0.7 },
  tile: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    backgroundColor: palette.surface,
  },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: palette.text },
  body: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
  close: { minWidth: 24, minHeight: 24, alignItems: 'center', justifyContent: 'center' },
})
