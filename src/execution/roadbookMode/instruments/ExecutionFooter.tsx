/*
 * Draws the row of keys below the roadbook and, beside them, the distance left to the finish. The
 * row measures its own width and compares it with fixed estimates of what the keys take, to decide
 * which of them fit. The distance subscribes to the odometer in a component of its own, while the
 * memoised footer gets the rest through props, so a new fix doesn't draw the keys again. The keys
 * change nothing here but call back to the owner.
 */
import { type ComponentProps, memo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FixedText } from '@/ui/FixedText'
import { Glyph } from '@/ui/Glyph'
import { useExecutionStore } from '../../executionStore'
import { InstrumentKey } from '../../InstrumentKey'
import { INSTRUMENT_PALETTE } from '../../instrumentPalette'
import { formatOdometer, totalDistanceM } from '../../odometer'
import { InstrumentFigure } from './InstrumentFigure'

interface FooterProps {
  autoScroll: boolean
  /** Back to the box where the car is; null while that one is shown. */
  onReturn?: (() => void) | null
  tablet?: boolean
  /**
   * The footer holds no mode of its own: the switch shows `autoScroll` and changes once the owner
   * passes a new value.
   */
  onToggleAutoScroll: () => void
  onExit: () => void
  /** Left out where no photos are taken. */
  photo?: { count: number; locked: boolean; onPress: () => void }
  /** Where the stage ends. */
  finishM: number | null
}

/** The keys that the navigator's thumb reaches. None of them ends a stage. A fix draws the distance alone. */
export const ExecutionFooter = memo(function ExecutionFooter(props: FooterProps) {
  const { autoScroll, onReturn, tablet = false, photo, finishM } = props
  // Until the first layout the width counts as endless, so that everything is taken to fit.
  const [width, setWidth] = useState(Number.POSITIVE_INFINITY)
  const modeColor = autoScroll ? '#FFFFFF' : INSTRUMENT_PALETTE.text
  const glyph = tablet ? 28 : 16
  const label = [styles.label, tablet && styles.largeLabel]
  // In a narrow row the words of the exit give way, then the way back to the car's box, which the mode's key is as well.
  const sizes = tablet ? LARGE_WIDTHS : WIDTHS
  // What is left once the keys that always show have their room. On a phone 380 wide with the
  // photo key that is 380 - 98 - 58 - 58 - 82 = 84.
  const spare = width - sizes.mode - sizes.icon - (photo ? sizes.icon : 0) - sizes.remaining
  // The way back needs 82, so it fits in those 84. At a width of 360 just 64 are left and it goes.
  const hasReturn = onReturn && spare >= sizes.back
  // The words of the exit are reckoned as the difference between a key with words and one without,
  // 98 - 58 = 40. With the way back shown, 2 are left of the 84 and the words go; without it, the
  // 64 of the narrower row hold them.
  const hasExitLabel = spare - (hasReturn ? sizes.back : 0) >= sizes.mode - sizes.icon
  return (
    <View
      style={[styles.row, tablet && styles.largeRow]}
      onLayout={({ nativeEvent }) => setWidth(Math.floor(nativeEvent.layout.width))}
    >
      <Control
        role="switch"
        aria-checked={autoScroll}
        tablet={tablet}
        style={autoScroll && styles.auto}
        onPress={props.onToggleAutoScroll}
      >
        <Glyph name={autoScroll ? 'navigate' : 'hand-left-outline'} size={glyph} color={modeColor} />
        <FixedText style={[label, { color: modeColor }]}>{autoScroll ? '自动模式' : '手动模式'}</FixedText>
      </Control>
      {hasReturn && (
        <Control tablet={tablet} style={styles.return} onPress={onReturn}>
          <FixedText style={[label, styles.returnLabel]}>回到当前</FixedText>
        </Control>
      )}
      <Control accessibilityLabel="退出全屏路书导航" tablet={tablet} onPress={props.onExit}>
        <Glyph name="contract-outline" size={glyph} color={INSTRUMENT_PALETTE.text} />
        {hasExitLabel && <FixedText style={label}>退出全屏</FixedText>}
      </Control>
      {photo && <PhotoKey {...photo} tablet={tablet} />}
      <Remaining finishM={finishM} tablet={tablet} />
    </View>
  )
})

/**
 * A locked key looks faded but still takes the press, so it is up to `onPress` to deal with the
 * lock. The count appears from the first photo on.
 */
const PhotoKey = ({ count, locked, onPress, tablet }: NonNullable<FooterProps['photo']> & { tablet: boolean }) => (
  <Control
    accessibilityLabel={count > 0 ? `拍照，本段已拍 ${count} 张` : '拍照'}
    tablet={tablet}
    style={[styles.photo, locked && styles.locked]}
    onPress={onPress}
  >
    <Glyph name="camera-outline" size={tablet ? 34 : 20} color={locked ? INSTRUMENT_PALETTE.muted : PHOTO} />
    {count > 0 && <InstrumentFigure size={tablet ? 22 : 14}>{String(count)}</InstrumentFigure>}
  </Control>
)

function Remaining({ finishM, tablet }: { finishM: number | null; tablet: boolean }) {
  // The selector gives the finished text, so the component draws again when the text changes and
  // not with each small move. Past the finish the distance stays at zero, and without a known
  // finish there is a dash. The no-break space keeps the unit with its number.
  const text = useExecutionStore(({ odometer }) =>
    finishM === null ? '—' : `~${formatOdometer(Math.max(0, finishM - totalDistanceM(odometer)))}\u00a0km`,
  )
  return <FixedText style={[styles.remaining, tablet && styles.largeLabel]}>{`距终点 ${text}`}</FixedText>
}

/**
 * `style` is for the drawn button inside. The key around it, which takes the finger, keeps its own
 * fixed style.
 */
interface ControlProps extends ComponentProps<typeof InstrumentKey> {
  tablet: boolean
}

/** The finger may land beside the drawn button. */
const Control = ({ style, tablet, children, ...props }: ControlProps) => (
  <InstrumentKey {...props} style={styles.reach}>
    <View style={[styles.control, tablet && styles.largeControl, style]}>{children}</View>
  </InstrumentKey>
)

/** What a key takes, with the gap beside it. */
const WIDTHS = { mode: 98, back: 82, icon: 58, remaining: 82 }
/**
 * Estimates that have to follow the styles below. An icon key is at least 84 wide, with 3 of
 * padding on both sides and a gap of 2 that makes 92, just under the 94 here. Larger paddings or
 * letters need larger numbers, or the row overflows.
 */
const LARGE_WIDTHS = { mode: 164, back: 128, icon: 94, remaining: 116 }
/**
 * Must stand above the styles, which read it while the module loads. The components read it later,
 * when they draw.
 */
const PHOTO = '#FF6A1A'

/**
 * Later entries of a style array win: `locked` takes the orange border from `photo`, and
 * `largeLabel` replaces the size in `label` and `remaining`. `reach` is 58 high around a button of
 * 46, which leaves 6 above and below for a finger that misses.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: 3 },
  reach: { minWidth: 56, minHeight: 58, justifyContent: 'center', paddingHorizontal: 3 },
  control: {
    minHeight: 46,
    minWidth: 50,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    paddingHorizontal: 8,
    borderRadius: 10,
    borderWidth: 1.5,
    borderColor: INSTRUMENT_PALETTE.border,
    backgroundColor: INSTRUMENT_PALETTE.surface,
  },
  auto: { borderColor: INSTRUMENT_PALETTE.ok, backgroundColor: INSTRUMENT_PALETTE.ok },
  largeRow: { gap: 2, paddingVertical: 4 },
  // Driven over rough ground, with gloves on.
  largeControl: { minHeight: 76, minWidth: 84, gap: 8, paddingHorizontal: 18 },
  return: { borderColor: INSTRUMENT_PALETTE.warn, backgroundColor: INSTRUMENT_PALETTE.warn },
  returnLabel: { color: '#FFFFFF', fontWeight: '800' },
  photo: { borderColor: PHOTO },
  locked: { opacity: 0.6, borderColor: INSTRUMENT_PALETTE.border },
  label: { color: INSTRUMENT_PALETTE.text, fontSize: 13, lineHeight: 18, fontWeight: '700' },
  largeLabel: { fontSize: 20, lineHeight: 27 },
  remaining: {
    flex: 1,
    paddingLeft: 4,
    paddingRight: 6,
    textAlign: 'right',
    color: INSTRUMENT_PALETTE.text,
    fontSize: 13,
    lineHeight: 17,
    fontWeight: '700',
    fontVariant: ['tabular-nums'],
  },
})
