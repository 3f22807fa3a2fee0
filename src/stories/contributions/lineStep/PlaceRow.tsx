/*
 * One place of the route with its role, the buttons to move or remove it, and a field for a note.
 * It keeps no state: the note comes from `place` and each change goes out through the callbacks.
 * The list above it can therefore use the index as key without a note ending up at the wrong
 * place.
 */
import { StyleSheet, Text, TextInput, View } from 'react-native'
import { formStyles } from '@/ui/formKit'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import type { RoutePlace } from '../routeDraft'
import { roleOf } from './places'

/**
 * Enforced by the input itself, which takes no more characters than this.
 */
const NOTE_MAX = 60

interface PlaceRowProps {
  place: RoutePlace
  /**
   * Counted from 0. Together with `count` it decides the role and which arrows work: of three
   * places, index 0 can't go up and index 2 can't go down. A single place can't move at all.
   */
  index: number
  count: number
  /**
   * -1 moves the place towards the start, 1 towards the end.
   */
  onMove: (step: -1 | 1) => void
  onRemove: () => void
  onNote: (note: string) => void
}

export const PlaceRow = ({ place, index, count, onMove, onRemove, onNote }: PlaceRowProps) => (
  <View style={styles.place}>
    <View style={styles.head}>
      <Text style={[styles.role, index === 0 && styles.start]}>{roleOf(index, count)}</Text>
      <Text numberOfLines={1} style={styles.name}>
        {place.name}
      </Text>
      <Control icon="chevron-up" label="上移" disabled={index === 0} onPress={() => onMove(-1)} />
      <Control icon="chevron-down" label="下移" disabled={index === count - 1} onPress={() => onMove(1)} />
      <Control icon="close-circle" label="删掉这个点" onPress={onRemove} />
    </View>
    <TextInput
      aria-label={`${place.name} 这里有什么`}
      value={place.note}
      maxLength={NOTE_MAX}
      onChangeText={onNote}
      placeholder="这里有什么（选填），如：观景台，傍晚人少"
      placeholderTextColor={palette.textMuted}
      style={[formStyles.input, styles.note]}
    />
  </View>
)

interface ControlProps {
  icon: GlyphName
  label: string
  disabled?: boolean
  onPress: () => void
}

/**
 * The label is for screen readers, as the button shows nothing but an icon. A disabled one stays
 * in the row in a paler colour, so the others don't shift when a place reaches an end.
 */
const Control = ({ icon, label, disabled = false, onPress }: ControlProps) => (
  <Tappable aria-label={label} disabled={disabled} onPress={onPress} style={styles.control}>
    <Glyph name={icon} size={20} color={disabled ? palette.borderStrong : palette.textSoft} />
  </Tappable>
)

/**
 * `start` sets the same two colours as `role` and wins because it comes later in the style array.
 */
const styles = StyleSheet.create({
  place: { gap: 4 },
  head: { flexDirection: 'row', alignItems: 'center' },
  role: {
    marginRight: 8,
    paddingHorizontal: 8,
    paddingVertical: 3,
    overflow: 'hidden',
    borderRadius: 8,
    fontSize: 12,
    lineHeight: 17,
    fontWeight: '700',
    color: palette.textSoft,
    backgroundColor: palette.surfaceRaised,
  },
  start: { color: palette.accentText, backgroundColor: palette.accentSoft },
  name: { flex: 1, fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  control: { width: 40, height: 44, alignItems: 'center', justifyContent: 'center' },
  note: { fontSize: 14 },
})
