/*
 * Draws the head of an onboarding step: a gradient sky at the back, a mountain ridge along the
 * lower edge, and the progress bars, skip button and question on top. It keeps no state; position,
 * texts and the busy flag come in as props, and a press on skip goes back out through onSkip. Sky
 * and Ridge are stretched to whatever size the block takes, so they follow longer texts and wider
 * screens. Both are hidden from screen readers.
 */
import { useId } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import Svg, { Defs, LinearGradient, Path, Rect, Stop } from 'react-native-svg'
import { READABLE_WIDTH } from '@/ui/screen/readableWidth'
import { isDarkTheme, palette } from '@/ui/theme'

interface OnboardingHeroProps {
  eyebrow: string
  question: string
  hint: string
  /** From 0. */
  step: number
  total: number
  /**
   * Added to the padding of 14, so that the sky reaches behind the status bar but the texts don't:
   * an inset of 47 gives 61.
   */
  topInset: number
  /** The server is being told; that can take a moment. */
  skipping: boolean
  onSkip: () => void
}

/**
 * Top and bottom colour of the sky. The bottom one is also the background of the whole block, so
 * no other colour shows before the drawing is there.
 */
const NIGHT = isDarkTheme ? ['#0F1512', '#24302A'] : ['#1F2A24', '#3C4A3F']
const WARM_WHITE = '#F5F1E8'
/**
 * Used twice: as the height of the ridge, and within the bottom padding, where 44 + 14 = 58 keeps
 * the hint clear of the peaks. The drawing of the ridge has the same height in its viewBox.
 */
const RIDGE_HEIGHT = 44

/** Asks the question of a step under a night sky that ends in the mountains of the page below. */
export function OnboardingHero({
  eyebrow,
  question,
  hint,
  step,
  total,
  topInset,
  skipping,
  onSkip,
}: OnboardingHeroProps) {
  // Steps count from 0 but are read out from 1: step 1 of 3 is announced as the second of three
  // and lights bars 0 and 1, since the current bar counts as lit.
  return (
    <View style={[styles.hero, { paddingTop: topInset + 14 }]}>
      <View aria-hidden style={StyleSheet.absoluteFill}>
        <Sky />
      </View>
      <View aria-hidden style={styles.ridge}>
        <Ridge />
      </View>
      <View style={styles.content}>
        <View style={styles.top}>
          <View
            role="progressbar"
            aria-label={`第 ${step + 1} 步，共 ${total} 步`}
            aria-valuemin={1}
            aria-valuemax={total}
            aria-valuenow={step + 1}
            style={styles.bars}
          >
            {Array.from({ length: total }, (_, bar) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a bar is its place
              <View key={bar} style={[styles.bar, bar <= step && styles.lit]} />
            ))}
          </View>
          <Pressable
            role="button"
            disabled={skipping}
            onPress={onSkip}
            style={({ pressed }) => [styles.skipButton, (pressed || skipping) && styles.pressed]}
          >
            <Text style={styles.skip}>跳过</Text>
          </Pressable>
        </View>
        <Text style={styles.eyebrow}>{eyebrow}</Text>
        <Text role="heading" style={styles.question}>
          {question}
        </Text>
        <Text style={styles.hint}>{hint}</Text>
      </View>
    </View>
  )
}

/**
 * The gradient is found by its id, so each sky makes its own with useId; a fixed one could clash
 * with another drawing on the same page. The square viewBox is stretched without keeping its
 * proportions, which a plain gradient can bear.
 */
function Sky() {
  const sky = useId()
  return (
    <Svg width="100%" height="100%" viewBox="0 0 100 100" preserveAspectRatio="none">
      <Defs>
        <LinearGradient id={sky} x1="0.4" y1="0" x2="0.6" y2="1">
          <Stop offset="0" stopColor={NIGHT[0]} />
          <Stop offset="1" stopColor={NIGHT[1]} />
        </LinearGradient>
      </Defs>
      <Rect width={100} height={100} fill={`url(#${sky})`} />
    </Svg>
  )
}

/**
 * Two outlines in the page's own colour: a faint one behind and a solid one in front, both closed
 * along the bottom edge. The solid one makes the page seem to rise into the sky, so its fill has
 * to stay equal to the page's background.
 */
const Ridge = () => (
  <Svg width="100%" height="100%" viewBox="0 0 390 44" preserveAspectRatio="none">
    <Path
      d="M0 30 L34 18 L52 24 L92 5 L118 19 L136 14 L176 29 L214 12 L236 20 L276 2 L306 17 L322 12 L356 26 L390 14 V44 H0 Z"
      fill={palette.bg}
      fillOpacity={0.18}
    />
    <Path
      d="M0 40 L28 33 L58 38 L104 22 L132 33 L150 29 L196 40 L240 30 L262 35 L312 18 L340 31 L358 27 L390 36 V44 H0 Z"
      fill={palette.bg}
    />
  </Svg>
)

/**
 * The skip button is 44 high for the finger, but its margins of -10 above and below let it take up
 * only 24 in the row, which is the row's own minimum height.
 */
const styles = StyleSheet.create({
  hero: { minHeight: 226, paddingBottom: RIDGE_HEIGHT + 14, backgroundColor: NIGHT[1] },
  // One unit lower than the block: no dark line may remain where the ridge meets the page.
  ridge: { position: 'absolute', left: 0, right: 0, bottom: -1, height: RIDGE_HEIGHT },
  content: { width: '100%', maxWidth: READABLE_WIDTH, alignSelf: 'center', paddingHorizontal: 16 },
  top: { minHeight: 24, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  bars: { flexDirection: 'row', gap: 6 },
  bar: { width: 26, height: 4, borderRadius: 2, backgroundColor: 'rgba(255, 255, 255, 0.28)' },
  lit: { backgroundColor: palette.accent },
  pressed: { opacity: 0.6 },
  skipButton: { minWidth: 44, minHeight: 44, marginVertical: -10, alignItems: 'flex-end', justifyContent: 'center' },
  skip: { fontSize: 14, lineHeight: 20, color: WARM_WHITE, opacity: 0.8 },
  eyebrow: { marginTop: 20, fontSize: 12, lineHeight: 17, fontWeight: '700', letterSpacing: 1.2, color: '#FF9368' },
  question: { marginTop: 6, fontSize: 28, lineHeight: 36, fontWeight: '900', color: WARM_WHITE },
  hint: { marginTop: 6, fontSize: 13, lineHeight: 19, color: WARM_WHITE, opacity: 0.75 },
})
