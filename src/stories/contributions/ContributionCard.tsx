/*
 * Draws the rows of a user's contributed routes: one kind for the draft on the phone, one for a
 * route that was submitted. Both fill the same private `Card`, which sets the layout and decides
 * from `onPress` whether the row can be tapped. What a submission's status means in words and
 * colour comes from the review helpers, and this code only chooses where and how prominently to
 * show it.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { formStyles } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { CardRow, palette, StatusTag } from '@/ui/screenKit'
import { monthAndDay } from './monthAndDay'
import { RouteShape } from './RouteShape'
import { isUnderReview, lineStatusText, statusView } from './reviewState'
import { formatKm } from './routeLine'
import type { RouteSubmission } from './routeSubmission'

interface CardProps {
  picture: ReactNode
  name: string
  tag: ReactNode
  isUrgent?: boolean
  /**
   * Null makes a row that leads nowhere: it is disabled and has no chevron. The property can't be
   * left out, so each caller has to decide.
   */
  onPress: (() => void) | null
  children: ReactNode
}

/**
 * The handler is wrapped so that it is called without the press event.
 */
const Card = ({ picture, name, tag, isUrgent = false, onPress, children }: CardProps) => (
  <CardRow disabled={!onPress} onPress={onPress && (() => onPress())} isMarked={isUrgent}>
    {picture}
    <View style={styles.texts}>
      <View style={styles.head}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        {tag}
      </View>
      {children}
    </View>
    {onPress ? <Glyph name="chevron-forward" size={18} color={palette.textMuted} /> : null}
  </CardRow>
)

export const DraftCard = ({ name, onPress }: { name: string; onPress: () => void }) => (
  <Card
    picture={
      <View style={styles.box}>
        <Glyph name="document-outline" size={24} color={palette.textMuted} />
      </View>
    }
    name={name || '没起名的路线'}
    tag={<StatusTag label="草稿" tone="muted" />}
    onPress={onPress}
  >
    <Text style={formStyles.muted}>只存在这台手机上，还没提交</Text>
  </Card>
)

interface SubmissionCardProps {
  submission: RouteSubmission
  /** The user hasn't seen what became of it. */
  isNews: boolean
  /**
   * Passed on to `Card` as it is, so null gives a row that can't be tapped.
   */
  onPress: (() => void) | null
}

export function SubmissionCard({ submission, isNews, onPress }: SubmissionCardProps) {
  const { thumbLine, lineStatus, distanceM, status } = submission
  const { label, tone, hint } = statusView(submission)
  const submitted = monthAndDay(submission.submittedAt)
  // Parts that are missing become empty or falsy and are filtered out before joining, so no stray
  // separators appear. With a use and a date but no transport or distance, the line has two parts
  // and one ' · '. A distance of 0 is left out as well.
  const facts = [
    submission.intendedUseLabel,
    submission.transportLabel,
    distanceM ? formatKm(distanceM) : '',
    submitted && `${submitted} 提交`,
  ]
  // The state of the line matters only during the review; afterwards the row doesn't mention it.
  const lineText = isUnderReview(submission) ? lineStatusText(submission) : null
  // A shape needs at least two points, otherwise a box with words takes its place. A submission
  // with status `needs_info` is marked as urgent, and its hint is shown as a warning cut to three
  // lines; other hints are muted and shown in full.
  return (
    <Card
      picture={
        thumbLine.length > 1 ? (
          <RouteShape line={thumbLine} width={64} height={56} showEnds={false} strokeWidth={2} />
        ) : (
          <View style={styles.box}>
            <Text style={styles.boxText}>{lineStatus === 'pending' ? '路线\n整理中' : '路线'}</Text>
          </View>
        )
      }
      name={submission.name}
      tag={
        <>
          <StatusTag label={label} tone={tone} />
          {isNews ? <View role="img" aria-label="有新进展" style={styles.dot} /> : null}
        </>
      }
      isUrgent={status === 'needs_info'}
      onPress={onPress}
    >
      <Text style={formStyles.muted}>{facts.filter(Boolean).join(' · ')}</Text>
      {lineText ? <Text style={formStyles.warn}>{lineText}</Text> : null}
      {hint ? (
        // The wizard that the card opens shows the reviewer's words in full.
        <Text
          numberOfLines={status === 'needs_info' ? 3 : undefined}
          style={status === 'needs_info' ? formStyles.warn : formStyles.muted}
        >
          {hint}
        </Text>
      ) : null}
    </Card>
  )
}

/**
 * `box` has the same 64 by 56 as the drawn route shape, so the texts of all rows begin at the same
 * place.
 */
const styles = StyleSheet.create({
  texts: { flex: 1, gap: 4 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { flex: 1, fontSize: 15.5, lineHeight: 22, fontWeight: '800', color: palette.text },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: palette.accent },
  box: {
    width: 64,
    height: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    backgroundColor: palette.surfaceRaised,
  },
  boxText: { textAlign: 'center', fontSize: 12, lineHeight: 17, color: palette.textMuted },
})
