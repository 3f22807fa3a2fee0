/*
 * Joins a point's tags into one text with dots between them, each in the colour of its tone, and
 * draws nothing without tags.
 */
import { Fragment } from 'react'
import { StyleSheet, Text } from 'react-native'
import { palette } from '@/ui/screenKit'
import type { PointTag } from './pointTexts'

/**
 * One colour per tone. The dots take the line's own muted colour.
 */
const COLORS = { checkin: palette.accentText, warn: palette.warningText, plain: palette.textMuted }

/** What to know about a point, on one line. */
export const PointTags = ({ tags }: { tags: readonly PointTag[] }) =>
  tags.length > 0 ? (
    <Text style={styles.line}>
      {tags.map(({ text, tone }, index) => (
        <Fragment key={text}>
          {index > 0 ? ' · ' : ''}
          <Text style={{ color: COLORS[tone] }}>{text}</Text>
        </Fragment>
      ))}
    </Text>
  ) : null

const styles = StyleSheet.create({
  line: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
