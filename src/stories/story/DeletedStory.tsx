import { StyleSheet, Text } from 'react-native'
import { appAlert } from '@/ui/dialogs/dialogs'
import { EmptyState, Panel, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import type { StoryBlock } from './blocks/storyBlocks'
import { storyPlainText } from './blocks/storyEditing'

interface DeletedStoryProps {
  /** What the user had made of it; nothing else has these texts any more. */
  blocks: StoryBlock[]
  onCopy: (text: string) => void
  onDrop: () => void
}

/** The story is gone, what was written on this phone is not. */
export function DeletedStory({ blocks, onCopy, onDrop }: DeletedStoryProps) {
  const text = storyPlainText(blocks)
  const drop = () =>
    appAlert('删掉这些文字？', '没保存的文字会清空，不能恢复。', [
      { text: '先留着', style: 'cancel' },
      { text: '删掉', style: 'destructive', onPress: onDrop },
    ])
  return (
    <>
      <EmptyState
        icon="alert-circle-outline"
        title="这篇故事已经删除"
        body="它在别处删掉了，存不回去。你还没保存的文字都在下面，可以复制走。"
        action={<PrimaryButton label="复制全文" icon="copy-outline" onPress={() => onCopy(text)} />}
      />
      <Panel>
        <Text selectable style={styles.text}>
          {text}
        </Text>
      </Panel>
      <SecondaryButton label="不用留了，删掉" icon="trash-outline" onPress={drop} />
    </>
  )
}

const styles = StyleSheet.create({
  text: { fontSize: 15, lineHeight: 25, color: palette.text },
})
