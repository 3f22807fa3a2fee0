/*
 * Heads a story being edited with two actions, giving up and saving. It holds no state: the label
 * and the look of the save button follow from `isDirty` and `busy`, and both taps go to the owner.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import type { StoryEditor } from './storyEditor'

interface EditBarProps {
  isDirty: boolean
  busy: StoryEditor['busy']
  onLeave: () => void
  onSave: () => void
}

/** In place of the way back while a story is changed. */
export const EditBar = ({ isDirty, busy, onLeave, onSave }: EditBarProps) => {
  // Saving needs a change and no running job. If another job than `save` runs over unsaved
  // changes, the button still reads 保存 but is muted and disabled. With nothing changed it reads
  // 编辑中, which tells the state and isn't an action.
  const canSave = isDirty && busy === null
  return (
    <View style={styles.bar}>
      <Tappable onPress={onLeave} style={styles.action}>
        <Glyph name="close" size={20} color={palette.textSoft} />
        <Text style={styles.leave}>放弃修改</Text>
      </Tappable>
      <Tappable disabled={!canSave} onPress={onSave} style={styles.action}>
        <Text style={[styles.save, !canSave && styles.muted]}>
          {busy === 'save' ? '保存中…' : isDirty ? '保存' : '编辑中'}
        </Text>
      </Tappable>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', justifyContent: 'space-between' },
  action: { minHeight: 44, minWidth: 44, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 3 },
  leave: { fontSize: 14, lineHeight: 20, color: palette.textSoft },
  save: { fontSize: 16, lineHeight: 22, fontWeight: '800', color: palette.accentText },
  muted: { color: palette.textMuted },
})
