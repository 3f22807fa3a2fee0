import { StyleSheet, View } from 'react-native'
import { FixedText } from '@/ui/FixedText'
import { INSTRUMENT_PALETTE } from '../../instrumentPalette'
import { InstrumentFigure } from './InstrumentFigure'
import { fitToRow, isLowRow, isTallRow, type SpeedLimitText } from './instrumentTexts'

interface WideLimitProps {
  limit: SpeedLimitText
  color: string
  rowHeight: number
}

/**
 * What is allowed, below the speed: on a lying phone in one line, on a tablet as large as the distances. Where the speed needs
 * the height, the figure stands alone beside it.
 */
export function WideLimit({ limit, color, rowHeight }: WideLimitProps) {
  const isOver = limit.overBy !== null
  const tone = { color: isOver ? INSTRUMENT_PALETTE.danger : color }
  const isTall = isTallRow(rowHeight)
  const textSize = isTall ? fitToRow(rowHeight, 15, 10) : 10
  const valueSize = isTall ? fitToRow(rowHeight, 36, 17) : 17
  // Over the limit, by how much comes before what holds elsewhere.
  const sub = isOver ? (limit.sub?.split(' · ')[0] ?? null) : limit.sub
  const lines = isLowRow(rowHeight) ? [] : isTall ? [limit.head, sub] : [isOver ? sub : limit.head]
  return (
    <View style={[styles.row, isTall && styles.tall]}>
      <View style={styles.texts}>
        {lines.map(
          (line) =>
            line && (
              <FixedText
                key={line}
                numberOfLines={1}
                style={[styles.text, tone, { fontSize: textSize, lineHeight: 1.3 * textSize }]}
              >
                {line}
              </FixedText>
            ),
        )}
      </View>
      <InstrumentFigure size={valueSize} lineHeight={1.1 * valueSize} style={tone}>
        {String(limit.value)}
      </InstrumentFigure>
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    position: 'absolute',
    right: 8,
    left: 8,
    bottom: 11,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: 4,
  },
  tall: { position: 'relative', left: 0, right: 0, bottom: 0, alignSelf: 'stretch', paddingHorizontal: 10, gap: 10 },
  texts: { flexShrink: 1, alignItems: 'flex-end' },
  text: { fontWeight: '700', fontVariant: ['tabular-nums'] },
})
