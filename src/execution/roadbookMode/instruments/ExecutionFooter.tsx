import type { ReactNode } from 'react'
import { Pressable, type PressableProps, StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { INSTRUMENT_PALETTE, instrumentStyles } from '../../instrumentPalette'
import { formatOdometer } from '../../odometer'
import { InstrumentFigure } from './InstrumentFigure'

interface FooterProps {
  autoScroll: boolean
  onToggleAutoScroll: () => void
  onExit: () => void
  /** Left out where no photos are taken. */
  photo?: { count: number; locked: boolean; onPress: () => void }
  remainingM: number | null
}

/** What the navigator's thumb reaches. Nothing here ends a stage. */
export function ExecutionFooter({ autoScroll, onToggleAutoScroll, onExit, photo, remainingM }: FooterProps) {
  const modeColor = autoScroll ? '#FFFFFF' : INSTRUMENT_PALETTE.text
  return (
    <View style={styles.row}>
      <Control
        role="switch"
        aria-checked={autoScroll}
        look={[styles.mode, autoScroll && styles.auto]}
        onPress={onToggleAutoScroll}
      >
        <Glyph name={autoScroll ? 'navigate' : 'hand-left-outline'} size={16} color={modeColor} />
        <Text allowFontScaling={false} style={[styles.label, { color: modeColor }]}>
          {autoScroll ? '自动模式' : '手动模式'}
        </Text>
      </Control>
      <Control role="button" accessibilityLabel="退出全屏路书导航" look={styles.exit} onPress={onExit}>
        <Glyph name="contract-outline" size={16} color={INSTRUMENT_PALETTE.text} />
        <Text allowFontScaling={false} style={styles.label}>
          退出全屏
        </Text>
      </Control>
      {photo && (
        <Control
          role="button"
          accessibilityLabel={photo.count > 0 ? `拍照，本段已拍 ${photo.count} 张` : '拍照'}
          look={[styles.photo, photo.locked && styles.locked]}
          onPress={photo.onPress}
        >
          <Glyph name="camera-outline" size={20} color={photo.locked ? INSTRUMENT_PALETTE.muted : PHOTO} />
          {photo.count > 0 && <InstrumentFigure size={14}>{String(photo.count)}</InstrumentFigure>}
        </Control>
      )}
      <Text allowFontScaling={false} style={styles.remaining}>
        {remainingM === null ? '距终点 —' : `距终点 ~${formatOdometer(Math.max(0, remainingM))}\u00a0km`}
      </Text>
    </View>
  )
}

interface ControlProps extends Omit<PressableProps, 'style' | 'children'> {
  look: React.ComponentProps<typeof View>['style']
  children: ReactNode
}

/** The finger may land beside the drawn button. */
const Control = ({ look, children, ...props }: ControlProps) => (
  <Pressable {...props} style={({ pressed }) => [styles.reach, pressed && instrumentStyles.pressed]}>
    <View style={[styles.control, look]}>{children}</View>
  </Pressable>
)

const PHOTO = '#FF6A1A'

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
  mode: {},
  auto: { borderColor: INSTRUMENT_PALETTE.ok, backgroundColor: INSTRUMENT_PALETTE.ok },
  exit: {},
  photo: { borderColor: PHOTO },
  locked: { opacity: 0.6, borderColor: INSTRUMENT_PALETTE.border },
  label: { color: INSTRUMENT_PALETTE.text, fontSize: 13, lineHeight: 18, fontWeight: '700' },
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
