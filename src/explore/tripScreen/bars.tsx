/*
 * Draws three pieces of a trip's controls: a strip with progress and score, a row of action
 * buttons, and a bar for the time the trip is paused. The components hold no state: values come in
 * as props, presses go out through callbacks, and a change shows only once the caller renders
 * again. Their sizes come from one stylesheet at the end, which each component passes through
 * `useCarStyles`, while icon sizes are multiplied by `useCarTimes()`. Which bar is shown at what
 * moment is left to the caller.
 */
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { tapFeedback } from '@/ui/cues'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { useCarStyles, useCarTimes } from '@/ui/screen/inCar'
import { palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import type { TripProgress } from '../trip/completion'
import { formatClock } from '../trip/tripTexts'

/**
 * Shared by both ways to resume, the first button of `BottomBar` while paused and the button of
 * `PausedBar`, so that they look alike.
 */
const GREEN = '#177245'

/** "已打 3 / 7 · 必打卡 1 / 2" */
export const checkedText = ({ checked, total, requiredChecked, requiredTotal }: TripProgress): string =>
  `已打 ${checked} / ${total}${requiredTotal > 0 ? ` · 必打卡 ${requiredChecked} / ${requiredTotal}` : ''}`

/**
 * Asks for two fields only, so a caller without a full `TripProgress` can use it too. A score of
 * 30 with a full score of 80 gives "得分 30 / 80".
 */
export const scoreText = ({ score, full }: Pick<TripProgress, 'score' | 'full'>): string => `得分 ${score} / ${full}`

export function ProgressStrip({ progress }: { progress: TripProgress }) {
  const styles = useCarStyles(STYLES)
  return (
    <View style={styles.strip}>
      <Text numberOfLines={1} style={styles.stripText}>
        {checkedText(progress)}
      </Text>
      <Text style={styles.stripText}>{scoreText(progress)}</Text>
    </View>
  )
}

interface BottomBarProps {
  paused: boolean
  /**
   * Free space to keep at the lower edge; 8 is added to it, so an inset of 34 gives a padding of
   * 42.
   */
  bottomInset: number
  /**
   * Called for pausing and for resuming alike. The caller has to decide by its own state which of
   * the two is meant.
   */
  onPause: () => void
  onPhoto: () => void
  onStations: () => void
}

export function BottomBar({ paused, bottomInset, onPause, onPhoto, onStations }: BottomBarProps) {
  const styles = useCarStyles(STYLES)
  return (
    <View style={[styles.bar, { paddingBottom: bottomInset + 8 }]}>
      <BarButton
        icon={paused ? 'play' : 'pause'}
        label={paused ? '继续' : '暂停'}
        onPress={onPause}
        style={paused && styles.green}
        color={paused ? '#FFFFFF' : palette.text}
      />
      <BarButton
        icon="camera"
        label="拍照"
        disabled={paused}
        onPress={() => {
          // Feedback is given here, before the photo callback runs; the other two buttons hand
          // their callbacks straight to `Tappable`.
          tapFeedback()
          onPhoto()
        }}
        style={styles.camera}
        color={palette.onAccent}
      />
      <BarButton icon="list" label="全部站点" onPress={onStations} color={palette.text} />
    </View>
  )
}

interface BarButtonProps {
  icon: GlyphName
  label: string
  color: string
  disabled?: boolean
  style?: StyleProp<ViewStyle>
  onPress: () => void
}

/**
 * The order of the styles matters: the caller's `style` overrides the base button, and the opacity
 * for disabled comes last, so it dims a coloured button as well. `style` may be `false`, as with
 * `paused && styles.green`, which React Native ignores.
 */
function BarButton({ icon, label, color, disabled = false, style, onPress }: BarButtonProps) {
  const styles = useCarStyles(STYLES)
  return (
    <Tappable disabled={disabled} onPress={onPress} style={[styles.button, style, disabled && styles.disabled]}>
      <Glyph name={icon} size={19 * useCarTimes()} color={color} />
      <Text numberOfLines={1} style={[styles.label, { color }]}>
        {label}
      </Text>
    </Tappable>
  )
}

/** Minutes and seconds below an hour. */
const pauseText = (ms: number) => formatClock(ms).replace(/^0:/, '')

interface PausedBarProps {
  routeName: string
  pausedMs: number
  onResume: () => void
}

/**
 * The pause length is not counted here, so the caller must pass a new `pausedMs` for the clock to
 * move on. A clock text loses a leading "0:", so "0:05:12" becomes "05:12", while "1:05:12" stays
 * whole.
 */
export function PausedBar({ routeName, pausedMs, onResume }: PausedBarProps) {
  const styles = useCarStyles(STYLES)
  return (
    <View style={styles.paused}>
      <Glyph name="pause-circle" size={22 * useCarTimes()} color="#FFFFFF" />
      <Text numberOfLines={2} style={styles.pausedText}>
        {routeName} · 已暂停 {pauseText(pausedMs)}
      </Text>
      <Tappable aria-label="继续旅程" onPress={onResume} style={styles.resume}>
        <Text style={styles.resumeLabel}>继续</Text>
      </Tappable>
    </View>
  )
}

/**
 * Stands below the components that name it, which works because they read it only when they
 * render. In the button row, `camera` grows by 3 and the others by 1, so of 100 spare units it
 * takes 60 and each neighbour 20.
 */
const STYLES = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 7,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  stripText: {
    flexShrink: 1,
    fontSize: 13,
    lineHeight: 18,
    fontWeight: '700',
    fontVariant: ['tabular-nums'],
    color: palette.textSoft,
  },
  bar: {
    flexDirection: 'row',
    gap: 8,
    paddingTop: 8,
    paddingHorizontal: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  // As wide as their words need, so that the longest has room in large type as well.
  button: {
    flexGrow: 1,
    flexShrink: 1,
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    paddingHorizontal: 6,
    borderRadius: 15,
    backgroundColor: palette.surfaceRaised,
  },
  camera: { flexGrow: 3, backgroundColor: palette.accent },
  green: { backgroundColor: GREEN },
  disabled: { opacity: 0.4 },
  label: { flexShrink: 1, fontSize: 14.5, lineHeight: 20, fontWeight: '700' },
  paused: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 8,
    paddingLeft: 14,
    borderRadius: 18,
    backgroundColor: '#1B1714',
    boxShadow: '0 4px 16px rgba(0, 0, 0, 0.3)',
  },
  pausedText: {
    flex: 1,
    fontSize: 14,
    lineHeight: 20,
    fontWeight: '600',
    fontVariant: ['tabular-nums'],
    color: '#FFFFFF',
  },
  resume: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 20,
    borderRadius: 13,
    backgroundColor: GREEN,
  },
  resumeLabel: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: '#FFFFFF' },
})
