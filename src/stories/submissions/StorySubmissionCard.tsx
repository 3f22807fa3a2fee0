/*
 * Draws one submission as a panel: the status tag with the caller's `trailing` node beside it,
 * then the title, the hint from submissionHint and the caller's children. It holds no state and
 * starts no action of its own, so buttons such as the one for withdrawal come in from outside.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Panel, palette, StatusTag } from '@/ui/screenKit'
import { type SiteSubmission, submissionHint } from './siteSubmission'

interface SubmissionCardProps {
  submission: SiteSubmission
  /** At the right of the status. */
  trailing: ReactNode
  /**
   * Links or buttons under the hint; may be left out.
   */
  children?: ReactNode
}

/** What became of a story on the website. */
export const StorySubmissionCard = ({ submission, trailing, children }: SubmissionCardProps) => (
  <Panel>
    <View style={styles.head}>
      <StatusTag label={submission.statusLabel} tone={submission.status === 'published' ? 'success' : 'accent'} />
      {trailing}
    </View>
    <Text style={styles.title}>{submission.title || '（已撤回的投稿）'}</Text>
    <Text style={styles.hint}>{submissionHint(submission)}</Text>
    {children}
  </Panel>
)

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  title: { fontSize: 16, lineHeight: 23, fontWeight: '800', color: palette.text },
  hint: { fontSize: 13.5, lineHeight: 21, color: palette.textSoft },
})
