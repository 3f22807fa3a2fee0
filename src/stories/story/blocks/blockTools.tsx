/*
 * Draws the controls around the blocks of a story in the editor: labelled buttons, a bar for
 * inserting, and a switch for visibility. The controls change no story themselves; presses are
 * handed to callbacks from the owner, which has to alter the blocks and pass new props. The one
 * piece of state is whether an insert bar is open, and each bar holds its own.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { SwitchLine } from '@/ui/SwitchRow'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'

// What stands around the blocks of a story that is being edited.

interface BlockButtonProps {
  icon: GlyphName
  label: string
  danger?: boolean
  disabled?: boolean
  onPress: () => void
}

export function BlockButton({ icon, label, danger, disabled = false, onPress }: BlockButtonProps) {
  // Disabled wins over danger: a delete button that can't be pressed is grey, not red. The icon
  // and the label share the colour.
  const color = disabled ? palette.borderStrong : danger ? palette.dangerText : palette.textSoft
  return (
    <Tappable disabled={disabled} onPress={onPress} style={styles.tool}>
      <Glyph name={icon} size={15} color={color} />
      <Text style={[styles.toolLabel, { color }]}>{label}</Text>
    </Tappable>
  )
}

interface InsertBarProps {
  onPhoto: () => void
  onText: (type: 'paragraph' | 'heading') => void
}

/** A thin line that opens into what can be put there. */
export function InsertBar({ onPhoto, onText }: InsertBarProps) {
  const [isOpen, setOpen] = useState(false)
  // Wraps an action so that the bar folds up first and the owner hears of it afterwards. A press
  // on 段落 therefore closes the bar and then calls `onText('paragraph')`.
  const andClose = (action: () => void) => () => {
    setOpen(false)
    action()
  }
  if (!isOpen) {
    return (
      <Pressable role="button" aria-label="在这里插入" onPress={() => setOpen(true)} style={styles.closed}>
        <View style={styles.rule} />
        <Glyph name="add-circle-outline" size={20} color={palette.accent} />
        <View style={styles.rule} />
      </Pressable>
    )
  }
  return (
    <View style={styles.tools}>
      <BlockButton icon="image-outline" label="图片" onPress={andClose(onPhoto)} />
      <BlockButton icon="reorder-three-outline" label="段落" onPress={andClose(() => onText('paragraph'))} />
      <BlockButton icon="text-outline" label="小标题" onPress={andClose(() => onText('heading'))} />
      <BlockButton icon="close" label="收起" onPress={() => setOpen(false)} />
    </View>
  )
}

interface HiddenSwitchProps {
  label: string
  hidden: boolean
  onToggle: () => void
}

/**
 * The switch shows the opposite of `hidden`: on means visible. `onToggle` is declared without a
 * value, so the owner flips its own flag.
 */
export const HiddenSwitch = ({ label, hidden, onToggle }: HiddenSwitchProps) => (
  <SwitchLine label={label} value={!hidden} onChange={onToggle} />
)

const styles = StyleSheet.create({
  tools: { flexDirection: 'row', flexWrap: 'wrap', gap: 4 },
  tool: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 5, paddingHorizontal: 10 },
  toolLabel: { fontSize: 13, lineHeight: 18, fontWeight: '600' },
  closed: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8 },
  rule: { flex: 1, height: 1, backgroundColor: palette.border },
})
