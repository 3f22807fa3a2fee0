/*
 * Draws the tags of one dimension as a grid to choose from, along with the line that counts the
 * choices and the preview of a title. DimensionPicker picks the look by the dimension's code; each
 * look is a thin layer over TagGrid, which does the measuring, the pressing and the marking of
 * what is on. The choices are not kept here: they come in as codes, and a press only reports a
 * code, so limits and order are the caller's business. The one state is the measured width of a
 * grid.
 */
import { type ReactNode, useState } from 'react'
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { ofTable } from '@/server/readers'
import { Glyph } from '@/ui/Glyph'
import { pressedKey } from '@/ui/pressedKey'
import { Tappable } from '@/ui/Tappable'
import { CARD, isDarkTheme, PILL, palette } from '@/ui/theme'
import { Landscape } from './Landscape'
import { ModeIcon } from './ModeIcon'
import { MODE_DIMENSION, type TagDimension, type TagOption } from './travelPreferences'

// Four tags in a row: travel modes as tiles, landscapes as pictures, everything else as words.

interface PickerProps {
  tags: TagOption[]
  /**
   * May hold codes of other dimensions as well, as selectedCodes gives them; those match no tag
   * here and mark nothing.
   */
  selected: string[]
  /**
   * Called for tags that are on and off alike, also when the dimension is full. This is what lets
   * the caller answer with a notice.
   */
  onPress: (code: string) => void
}

const COLUMNS = 4
/**
 * Used both in the grid's style and in the width of a cell; if the two differed, the rows would no
 * longer hold four.
 */
const GAP = 10

interface TagGridProps extends PickerProps {
  /**
   * Comes after the computed width and before the style for chosen tags, so the latter can
   * override its border and background.
   */
  cell: StyleProp<ViewStyle>
  /** What is drawn in a tag's cell. */
  children: (tag: TagOption, on: boolean) => ReactNode
}

/**
 * The shared grid: it measures itself, then gives each tag a cell a quarter wide and lets children
 * draw the inside. The label is set on the cell itself, so a tag has a name for screen readers
 * whatever is drawn in it.
 */
function TagGrid({ tags, selected, onPress, cell, children }: TagGridProps) {
  // 0 until the first layout. No cell is drawn before that, as the width of one would come out
  // negative. A width of 361 gives 82.75, cut to 82.7: four cells and three gaps take 360.8 and
  // still fit.
  const [width, setWidth] = useState(0)
  // Cut to tenths, so that rounding never pushes the fourth cell into the next row.
  const cellWidth = Math.floor(((width - GAP * (COLUMNS - 1)) / COLUMNS) * 10) / 10
  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)} style={styles.grid}>
      {width > 0 &&
        tags.map((tag) => {
          const on = selected.includes(tag.code)
          return (
            <Tappable
              key={tag.code}
              aria-label={tag.label}
              {...pressedKey(on)}
              onPress={() => onPress(tag.code)}
              style={[{ width: cellWidth }, cell, on && styles.on]}
            >
              {children(tag, on)}
            </Tappable>
          )
        })}
    </View>
  )
}

/** @public */
export const CheckBadge = () => (
  <View style={styles.check}>
    <Glyph name="checkmark" size={11} color="#FFFFFF" />
  </View>
)

/** @public */
export const ModeTiles = (props: PickerProps) => (
  <TagGrid {...props} cell={[styles.box, styles.tile]}>
    {({ code, label }, on) => (
      <>
        <ModeIcon code={code} color={on ? palette.accent : palette.text} />
        <Text numberOfLines={2} style={[styles.tileLabel, on && styles.onLabel]}>
          {label}
        </Text>
        {on && <CheckBadge />}
      </>
    )}
  </TagGrid>
)

/** @public */
export const LandscapeCards = (props: PickerProps) => (
  <TagGrid {...props} cell={styles.card}>
    {({ code, label }, on) => (
      <>
        <View style={StyleSheet.absoluteFill}>
          <Landscape code={code} />
        </View>
        <Text numberOfLines={1} style={styles.cardLabel}>
          {label}
        </Text>
        {on && <View style={styles.ring} />}
        {on && <CheckBadge />}
      </>
    )}
  </TagGrid>
)

/** @public */
export const ChipGrid = (props: PickerProps) => (
  <TagGrid {...props} cell={[styles.box, styles.chip]}>
    {({ label }, on) => (
      <Text numberOfLines={1} style={[styles.chipLabel, on && styles.onLabel]}>
        {label}
      </Text>
    )}
  </TagGrid>
)

/**
 * Looks for particular dimensions, by code. A code that is not listed is drawn as words, so a new
 * dimension from the server works without a change here.
 */
const PICKERS: Record<string, typeof ChipGrid> = { [MODE_DIMENSION]: ModeTiles, terrain: LandscapeCards }

/**
 * Takes the tags from the dimension, which is why callers can't pass their own, and hands the
 * other props on unchanged.
 */
export function DimensionPicker({ dimension, ...props }: { dimension: TagDimension } & Omit<PickerProps, 'tags'>) {
  const Picker = ofTable(PICKERS, dimension.code) ?? ChipGrid
  return <Picker tags={dimension.tags} {...props} />
}

interface PickerMetaProps {
  count: number
  max: number
  /**
   * Stands in the place of the limit text while it is there. That text is a polite live region, so
   * a screen reader also reads the notice out when it appears.
   */
  notice?: string
}

/** How many may be chosen and how many are; a notice takes the first place. */
export const PickerMeta = ({ count, max, notice }: PickerMetaProps) => (
  <View style={styles.meta}>
    <Text numberOfLines={1} aria-live="polite" style={[styles.limit, !!notice && styles.notice]}>
      {notice ?? `最多选 ${max} 个`}
    </Text>
    <Text style={styles.counter}>
      已选 <Text style={styles.count}>{count}</Text> / {max}
    </Text>
  </View>
)

/**
 * Needs a finished title: previewTitle can give null, for example when no mode is chosen, and the
 * caller has to deal with that.
 */
export const TitlePreview = ({ title }: { title: string }) => (
  <View style={styles.preview}>
    <Text style={styles.title}>{title}</Text>
    <Text style={styles.previewNote}>你的称号，按选的第一个出行方式生成</Text>
  </View>
)

/**
 * A landscape card has no border of its own and its picture covers the background, so the style
 * for chosen cells would hardly show there. The ring, laid over the picture with the card's radius
 * of 18, marks it instead.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: GAP },
  box: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderColor: palette.border,
    backgroundColor: palette.surface,
  },
  on: { borderColor: palette.accent, backgroundColor: isDarkTheme ? '#2A1408' : '#FFF4EE' },
  onLabel: { color: palette.accent },
  tile: { height: 104, gap: 8, paddingHorizontal: 4, borderRadius: 18 },
  tileLabel: { textAlign: 'center', fontSize: 14, lineHeight: 19, fontWeight: '700', color: palette.text },
  card: { height: 118, justifyContent: 'flex-end', overflow: 'hidden', borderRadius: 18 },
  cardLabel: {
    marginBottom: 11,
    paddingHorizontal: 4,
    textAlign: 'center',
    fontSize: 14,
    lineHeight: 19,
    fontWeight: '700',
    color: '#FFFFFF',
    textShadowColor: 'rgba(0, 0, 0, 0.45)',
    textShadowOffset: { width: 0, height: 1 },
    textShadowRadius: 3,
  },
  ring: { ...StyleSheet.absoluteFill, borderRadius: 18, borderWidth: 2.5, borderColor: palette.accent },
  check: {
    position: 'absolute',
    top: 6,
    right: 7,
    width: 16,
    height: 16,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 8,
    backgroundColor: palette.accent,
  },
  chip: { height: 56, paddingHorizontal: 4, borderRadius: 16 },
  chipLabel: { fontSize: 16, lineHeight: 22, fontWeight: '800', letterSpacing: 1, color: palette.text },
  meta: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  limit: { flex: 1, fontSize: 13, lineHeight: 19, color: palette.textSoft },
  notice: { fontWeight: '700', color: palette.accentText },
  counter: { fontSize: 13, lineHeight: 19, fontVariant: ['tabular-nums'], color: palette.textSoft },
  count: { fontWeight: '800', color: palette.accent },
  preview: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 10,
    padding: 12,
    borderRadius: 16,
    ...CARD,
  },
  title: { ...PILL, paddingHorizontal: 12, paddingVertical: 5, fontSize: 13, lineHeight: 18 },
  previewNote: { flexShrink: 1, fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
