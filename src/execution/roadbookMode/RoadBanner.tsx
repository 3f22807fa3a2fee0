import { StyleSheet, Text, View } from 'react-native'
import { useCarStyles } from '@/ui/screen/inCar'
import { useIsLying } from '@/ui/screen/useIsLying'
import { InstrumentKey } from '../InstrumentKey'
import { INSTRUMENT_PALETTE, type InstrumentTone } from '../instrumentPalette'

export interface BannerProps {
  tone: Extract<InstrumentTone, 'ok' | 'muted' | 'warn' | 'danger'>
  title: string
  text?: string | null
  /** A button of its own; without `onPress` it can't be pressed just now. */
  action?: { label: string; onPress: (() => void) | null }
  /** For a banner with the keys for driving on its right: its own button keeps away from them. */
  buttonFirst?: boolean
  /** The whole banner is the button; null while it can't be pressed. */
  onPress?: (() => void) | null
  /** Whether the texts grow with the phone's type. */
  allowFontScaling?: boolean
}

const { okGround, raised, warnGround, dangerGround } = INSTRUMENT_PALETTE
const GROUNDS = { ok: okGround, muted: raised, warn: warnGround, danger: dangerGround }

export function RoadBanner({ tone, title, text, action, buttonFirst, onPress, allowFontScaling }: BannerProps) {
  const styles = useCarStyles(STYLES)
  const isLying = useIsLying()
  const color = INSTRUMENT_PALETTE[tone]
  const look = [styles.banner, { borderLeftColor: color, backgroundColor: GROUNDS[tone] }]
  const texts = (
    <View style={styles.texts}>
      <Text
        allowFontScaling={allowFontScaling}
        style={[styles.title, { color: tone === 'muted' ? INSTRUMENT_PALETTE.text : color }]}
      >
        {title}
      </Text>
      {text && (
        <Text allowFontScaling={allowFontScaling} style={styles.text}>
          {text}
        </Text>
      )}
    </View>
  )
  if (onPress !== undefined) {
    return (
      <InstrumentKey disabled={!onPress} style={[look, styles.pressable]} onPress={onPress}>
        {texts}
      </InstrumentKey>
    )
  }
  return (
    <View style={[look, buttonFirst && styles.buttonFirst, isLying && styles.lying]} role="status">
      {texts}
      {action && (
        <InstrumentKey
          disabled={!action.onPress}
          style={[
            styles.button,
            isLying && styles.lyingButton,
            { backgroundColor: color },
            !action.onPress && styles.disabled,
          ]}
          onPress={action.onPress}
        >
          <Text allowFontScaling={allowFontScaling} style={styles.buttonLabel}>
            {action.label}
          </Text>
        </InstrumentKey>
      )}
    </View>
  )
}

const STYLES = StyleSheet.create({
  banner: {
    // Among the instruments it fills its panel.
    flexGrow: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 10,
    paddingVertical: 7,
    borderRadius: 8,
    borderLeftWidth: 5,
  },
  buttonFirst: { flexDirection: 'row-reverse', justifyContent: 'flex-end' },
  // On a phone that lies the texts scroll, and a button that has no room beside them stands above.
  lying: { flexWrap: 'wrap-reverse', paddingVertical: 3 },
  lyingButton: { alignSelf: 'flex-end' },
  pressable: { minHeight: 56 },
  texts: { flexGrow: 1, flexShrink: 1, flexBasis: 112 },
  title: { fontSize: 14, lineHeight: 19, fontWeight: '800' },
  text: { color: INSTRUMENT_PALETTE.text, fontSize: 12, lineHeight: 17, fontVariant: ['tabular-nums'] },
  // Away from the keys for driving, above and below. A long text scrolls, and must not take the button along.
  button: {
    alignSelf: 'flex-start',
    flexShrink: 1,
    minHeight: 56,
    minWidth: 104,
    marginVertical: 6,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderRadius: 10,
  },
  disabled: { opacity: 0.5 },
  buttonLabel: { textAlign: 'center', color: '#FFFFFF', fontSize: 15, fontWeight: '800' },
})
