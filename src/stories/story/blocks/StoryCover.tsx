/*
 * Draws the head of a story: a card with the route's outline, title and meta line, and the lead
 * below it. Title and lead go through the same writable text for reading and editing, and the
 * write prop decides which. The outline and its end dots share one square with a margin, so points
 * given as fractions land in the same places for both.
 */
import { StyleSheet, Text, View } from 'react-native'
import Svg, { Circle, Polyline } from 'react-native-svg'
import { CARD, palette } from '@/ui/theme'
import type { StoryBlock } from './storyBlocks'
import { routePoints, TEXT_LIMITS } from './storyEditing'
import { WritableText } from './WritableText'

/**
 * Lines and dots both take their scale from this size and the margin below. Changing it for one of
 * them alone would pull the dots off the line.
 */
const SIZE = 132
/**
 * Wider than the dot radius of 3.6, so a dot at the very edge of the route is not cut off.
 */
const MARGIN = 6

interface StoryCoverProps {
  cover: Extract<StoryBlock, { type: 'cover' }>
  /**
   * Undefined when the story has no route block; the card is then drawn without an outline, as it
   * is for a hidden or empty route.
   */
  route: Extract<StoryBlock, { type: 'route' }> | undefined
  /** What changes a text; null while the story is read. */
  write: (text: 'title' | 'lead') => ((typed: string) => void) | null
}

/**
 * With write giving null, the title is drawn as a level 1 heading and an empty lead leaves no gap.
 */
export function StoryCover({ cover, route, write }: StoryCoverProps) {
  return (
    <>
      <View style={styles.card}>
        <Text style={styles.kicker}>Ranvik · 旅程故事</Text>
        {route && !route.hidden && route.lines.length > 0 ? <Silhouette lines={route.lines} /> : null}
        <WritableText
          label="标题"
          value={cover.title}
          maxLength={TEXT_LIMITS.title}
          placeholder="标题"
          onChange={write('title')}
          style={styles.title}
        >
          <Text role="heading" aria-level={1} style={styles.title}>
            {cover.title}
          </Text>
        </WritableText>
        {cover.meta ? <Text style={styles.meta}>{cover.meta}</Text> : null}
      </View>
      <WritableText
        label="导语"
        value={cover.lead}
        maxLength={TEXT_LIMITS.lead}
        placeholder="导语（可以不写）"
        onChange={write('lead')}
        style={styles.lead}
      />
    </>
  )
}

function Silhouette({ lines }: { lines: [number, number][][] }) {
  // The route may consist of several lines: it starts at the first point of the first and ends at
  // the last point of the last. Where that line is empty, the dot is left out.
  const start = lines[0]?.[0]
  const end = lines.at(-1)?.at(-1)
  return (
    <Svg width={SIZE} height={SIZE} aria-hidden>
      {lines.map((line, index) => (
        <Polyline
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines have no names and never change.
          key={index}
          points={routePoints(line, SIZE, MARGIN)}
          fill="none"
          stroke={palette.accent}
          strokeWidth={2.4}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      ))}
      {start ? <RouteDot at={start} color={palette.accent} /> : null}
      {end ? <RouteDot at={end} color={palette.text} /> : null}
    </Svg>
  )
}

/**
 * Turns a fraction from 0 to 1 into a pixel inside the margins: 0 gives 6, 0.5 gives 66 and 1
 * gives 126 of 132.
 */
const place = (part: number) => MARGIN + part * (SIZE - 2 * MARGIN)

/** @public */
export const RouteDot = ({ at: [x, y], color }: { at: [number, number]; color: string }) => (
  <Circle cx={place(x)} cy={place(y)} r={3.6} fill={color} />
)

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: 12, paddingHorizontal: 18, paddingVertical: 22, borderRadius: 20, ...CARD },
  kicker: { fontSize: 12, lineHeight: 17, fontWeight: '700', letterSpacing: 1, color: palette.accentText },
  title: {
    alignSelf: 'stretch',
    textAlign: 'center',
    fontSize: 25,
    lineHeight: 35,
    fontWeight: '800',
    color: palette.text,
  },
  meta: { textAlign: 'center', fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  lead: { fontSize: 16, lineHeight: 27, fontStyle: 'italic', color: palette.textSoft },
})
