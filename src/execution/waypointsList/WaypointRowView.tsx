/*
 * Draws one waypoint of the list: its number, symbol, name, distance and a chip for its state. The
 * row comes in fully worked out, and this code only turns its status, target mark and confirming
 * side into texts and colours. The status serves directly as a key into both the styles and the
 * chip colours, so a new status needs an entry in each.
 */
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { FittedText } from '@/ui/FittedText'
import { FixedText } from '@/ui/FixedText'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { INSTRUMENT_PALETTE as COLOURS } from '../instrumentPalette'
import { formatRoadbookDistance } from '../roadbook/box/boxTexts'
import { SymbolImage } from '../roadbook/box/SymbolImage'
import { getWaypointSymbol } from '../roadbook/waypoints'
import type { WaypointRow } from './waypointRows'

/**
 * Shared by the image and its column, so that the names line up also where a waypoint has no
 * symbol.
 */
const SYMBOL_SIZE = 30

/**
 * `memo` compares the row by reference: a changed row has to be a new object, since one altered in
 * place would not be drawn again.
 */
export const WaypointRowView = memo(function WaypointRowView({ row }: { row: WaypointRow }) {
  const { item, ordinal, status, isTarget } = row
  const symbol = getWaypointSymbol(item)
  // For the target the note that the direction dial points there takes the place of the symbol's
  // name. A row that is neither the target nor has a symbol shows no second line.
  const hint = isTarget ? '方位盘正指向此点' : symbol?.name
  return (
    <View style={[styles.row, isTarget && styles.target]}>
      <View style={[styles.ordinal, styles[status]]}>
        <FixedText style={[styles.ordinalText, status === 'validated' && styles.onFill]}>{ordinal}</FixedText>
      </View>
      <View style={styles.symbol}>{symbol && <SymbolImage placement={symbol} size={SYMBOL_SIZE} />}</View>
      <View style={styles.names}>
        <FittedText style={styles.code}>{row.code ?? '航点'}</FittedText>
        {hint ? <Text style={[styles.hint, isTarget && styles.targetHint]}>{hint}</Text> : null}
      </View>
      <Text style={styles.distance}>
        {formatRoadbookDistance(item.distanceM)}
        <Text style={styles.unit}> km</Text>
      </Text>
      <StatusChip row={row} />
    </View>
  )
})

/**
 * The order of the checks matters: once pending and missed are gone only validated is left, and
 * there the text tells whether the server or this device confirmed it. A pending chip has no icon.
 */
function chipOf({ status, confirmedBy }: WaypointRow): { text: string; icon?: GlyphName } {
  if (status === 'pending') return { text: '未通过' }
  if (status === 'missed') return { text: '已错过', icon: 'alert-circle' }
  return confirmedBy === 'server'
    ? { text: '服务器确认', icon: 'cloud-done' }
    : { text: '已验证', icon: 'checkmark-circle' }
}

/**
 * Keyed by `WaypointRow['status']`; `chipOf` picks the words and this table the colours for the
 * same status.
 */
const CHIP_COLOURS = {
  validated: { color: COLOURS.ok, backgroundColor: COLOURS.okGround },
  missed: { color: COLOURS.danger, backgroundColor: COLOURS.dangerGround },
  pending: { color: COLOURS.muted, backgroundColor: COLOURS.raised },
}

/** @public */
export function StatusChip({ row }: { row: WaypointRow }) {
  const { text, icon } = chipOf(row)
  const { color, backgroundColor } = CHIP_COLOURS[row.status]
  return (
    <View style={[styles.chip, { backgroundColor }]}>
      {icon && <Glyph name={icon} size={14} color={color} />}
      <Text style={[styles.chipText, { color }]}>{text}</Text>
    </View>
  )
}

/**
 * `pending`, `validated` and `missed` are looked up by the row's status and colour the ring around
 * the number; only `validated` fills it, which is why its number turns white through `onFill`.
 * `target` comes after `row` in the style array, so its thicker accent border wins.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 10,
    paddingVertical: 8,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: COLOURS.border,
    backgroundColor: '#FFFFFF',
  },
  target: { borderWidth: 2.5, borderColor: COLOURS.accent },
  ordinal: {
    minWidth: 32,
    height: 32,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 5,
    borderRadius: 16,
    borderWidth: 2,
  },
  pending: { borderColor: COLOURS.border },
  validated: { borderColor: COLOURS.ok, backgroundColor: COLOURS.ok },
  missed: { borderColor: COLOURS.danger },
  ordinalText: { color: COLOURS.muted, fontSize: 14, fontWeight: '800', fontVariant: ['tabular-nums'] },
  onFill: { color: '#FFFFFF' },
  symbol: { width: SYMBOL_SIZE, alignItems: 'center' },
  names: { flex: 1, minWidth: 56 },
  code: { color: COLOURS.text, fontSize: 16, lineHeight: 21, fontWeight: '800' },
  hint: { color: COLOURS.muted, fontSize: 12, lineHeight: 17 },
  targetHint: { color: COLOURS.accent, fontWeight: '700' },
  distance: { color: COLOURS.text, fontSize: 16, fontWeight: '800', fontVariant: ['tabular-nums'] },
  unit: { color: COLOURS.muted, fontSize: 11, fontWeight: '600' },
  chip: {
    minWidth: 72,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 3,
    paddingHorizontal: 7,
    paddingVertical: 5,
    borderRadius: 9,
  },
  chipText: { fontSize: 12, lineHeight: 16, fontWeight: '700' },
})
