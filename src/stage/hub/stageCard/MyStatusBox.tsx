/*
 * Tells on an open stage card how the user's own run went: broken off, finished but not yet
 * uploaded, completed, or due for a rerun. A stage that is merely not started or is being driven
 * gets no box.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/theme'
import type { MyStageStatus } from '../myStageStatus'
import { clockOf, completionText } from './cardTimes'

/**
 * In a demo the text is fixed and `rerunFrom` is not read. Otherwise the clock time is put in with
 * its spaces only if there is one, so the sentence also reads well without it.
 */
function rerunText({ rerunFrom }: MyStageStatus, isDemo: boolean): string {
  if (isDemo) return '演示活动可以再跑一次，成绩以最近一次为准'
  const clock = clockOf(rerunFrom)
  return `组织方安排你${clock ? ` ${clock} ` : ''}重新发车，成绩以重跑这一次为准`
}

/** How the user's own run of the stage went. */
export function MyStatusBox({ myStatus, isDemo }: { myStatus: MyStageStatus; isDemo: boolean }) {
  const { kind, interrupted } = myStatus
  // This has to come before the test of `kind`: an interrupted stage has the kind 'not_started'
  // and would otherwise show nothing.
  if (interrupted) {
    return <Text style={styles.interrupted}>上次在这个赛段的旅程没有结束（可能换了手机）。可以重新开始。</Text>
  }
  if (kind === 'not_started' || kind === 'running') return null
  const isRerun = kind === 'rerun'
  // Three kinds are left here. 'pending_upload' shares the green look of 'completed' but has its
  // own title; a rerun keeps the title of the earlier completion and adds a second line.
  return (
    <View style={[styles.box, isRerun && styles.rerunBox]}>
      <Glyph
        name={isRerun ? 'refresh-circle' : 'checkmark-circle'}
        size={22}
        color={isRerun ? palette.accent : palette.successText}
      />
      <View style={styles.texts}>
        <Text style={styles.title}>
          {kind === 'pending_upload' ? '已跑完 · 数据待补传（见上方）' : completionText(myStatus)}
        </Text>
        {isRerun ? <Text style={styles.line}>{rerunText(myStatus, isDemo)}</Text> : null}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  interrupted: { fontSize: 13, lineHeight: 20, color: palette.warningText },
  box: {
    flexDirection: 'row',
    gap: 10,
    padding: 12,
    borderRadius: 12,
    backgroundColor: 'rgba(63, 191, 127, 0.12)',
  },
  rerunBox: { backgroundColor: palette.accentSoft },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 14, lineHeight: 21, fontWeight: '700', color: palette.text },
  line: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
})
