/*
 * Shows a preview of a list in a panel, with a toggle that opens and folds the rest. Each list
 * keeps its own state, so opening one leaves the others alone.
 */
import { type ReactNode, useState } from 'react'
import { StyleSheet, Text } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { Panel, palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'

interface ShortListProps<Item> {
  items: Item[]
  /** What is shown until the user asks for all. */
  preview: Item[]
  /** The measure word of the items. */
  unit: string
  /** Draws an item; `closing` when no line and no further row follows. */
  row: (item: Item, place: { index: number; last: boolean; closing: boolean }) => ReactNode
}

export function ShortList<Item>({ items, preview, unit, row }: ShortListProps<Item>) {
  const [expanded, setExpanded] = useState(false)
  // Compared with the preview and not with what is shown, so the toggle stays to fold the list
  // again.
  const more = items.length > preview.length
  const shown = expanded ? items : preview
  return (
    <Panel>
      {shown.map((item, index) => {
        // Of 10 items with a preview of 5, the fifth is last but not closing, because the toggle
        // follows it.
        const last = index === shown.length - 1
        // No key is set here, so `row` has to give its element one.
        return row(item, { index, last, closing: last && !more })
      })}
      {more && (
        <MoreToggle count={items.length} expanded={expanded} label={unit} onPress={() => setExpanded(!expanded)} />
      )}
    </Panel>
  )
}

interface MoreToggleProps {
  /**
   * The number of all items, not of the hidden ones.
   */
  count: number
  expanded: boolean
  label: string
  onPress: () => void
}

/** @public */
export function MoreToggle({ count, expanded, label, onPress }: MoreToggleProps) {
  return (
    <Tappable aria-expanded={expanded} onPress={onPress} style={styles.toggle} dim={0.7}>
      <Text style={styles.label}>{expanded ? '收起' : `展开全部 ${count} ${label}`}</Text>
      <Glyph name={expanded ? 'chevron-up' : 'chevron-down'} size={15} color={palette.textSoft} />
    </Tappable>
  )
}

/**
 * The toggle is at least 44 high for the finger, but its margins of -8 make it take up only 28 in
 * the panel.
 */
const styles = StyleSheet.create({
  toggle: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    marginVertical: -8,
    minHeight: 44,
    paddingHorizontal: 12,
  },
  label: { fontSize: 13, lineHeight: 18, fontWeight: '700', color: palette.textSoft },
})
