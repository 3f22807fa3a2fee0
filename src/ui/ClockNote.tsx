import { StyleSheet, Text } from 'react-native'
import { isPhoneElsewhere } from './texts/beijingTime'
import { palette } from './theme'

const TEXTS = {
  beijing: '发车按北京时间',
  notice: '文中的发车时间是北京时间',
  phone: '本页按手机时间显示，不是北京时间',
}

interface ClockNoteProps {
  by: keyof typeof TEXTS
  /** The moment that is told, in ms; null when none is. */
  at: number | null
}

/** Says by whose clock a page tells starts; nothing while the phone's is Beijing's. */
export const ClockNote = ({ by, at }: ClockNoteProps) =>
  at !== null && isPhoneElsewhere(at) ? <Text style={styles.note}>{TEXTS[by]}</Text> : null

const styles = StyleSheet.create({
  note: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
