/*
 * Asks the driver to confirm ending a stage before its finish zone, and hands the host one reason
 * as the result. The host owns visibility and the figures; the sheet itself keeps only the chosen
 * reason, which it clears whenever visibility changes. Choosing a reason enables the hold button,
 * and completing the hold passes that reason to onConfirm. Cancelling or closing goes to onCancel
 * and reports no reason. Summary and Warning take the same props as the sheet and turn them into
 * the figures and the advice above the buttons.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { tapFeedback } from '@/ui/cues'
import { useIsLying } from '@/ui/screen/useIsLying'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { formatCount } from '@/ui/texts/counts'
import { palette } from '@/ui/theme'
import { EARLY_FINISH_REASONS, formatRemaining } from './finishRules'
import { HoldToConfirm } from './HoldToConfirm'

interface EarlyFinishSheetProps {
  visible: boolean
  stageName: string | null
  /** The way to the finish; its row is left out when the host doesn't know of it. */
  remainingM?: number | null
  /**
   * When left out, both the row of validated waypoints and the sentence about missing ones
   * disappear.
   */
  waypoints?: { validated: number; total: number }
  pendingPoints: number
  pendingPasses: number
  onCancel: () => void
  /**
   * Gets the chosen entry of EARLY_FINISH_REASONS exactly as it is shown. The sheet doesn't close
   * itself here; the host has to turn visible off.
   */
  onConfirm: (reason: string) => void
}

/** Before the finish zone a stage ends for a reason, and after a hold of three seconds. */
export function EarlyFinishSheet(props: EarlyFinishSheetProps) {
  const { visible, onCancel, onConfirm } = props
  // Null means nothing is chosen yet, and keeps the hold button disabled.
  const [reason, setReason] = useState<string | null>(null)
  // On a phone that lies the reasons stand with the buttons: nothing that has to be pressed is scrolled away.
  const isLying = useIsLying()
  // Each opening of the sheet asks anew.
  const [wasVisible, setWasVisible] = useState(visible)
  // State is set during rendering, not in an effect, so React renders again before it draws the
  // children and an old reason doesn't flash up on reopening. Recording the new visibility first
  // makes the condition false on that second pass; without it the render would loop. This runs on
  // closing as well as on opening.
  if (wasVisible !== visible) {
    setWasVisible(visible)
    setReason(null)
  }

  // Built once and placed either among the buttons or in the scrolling body. The choice lives in
  // the sheet's state, so it survives when turning the phone moves the group from one place to the
  // other.
  const reasons = (
    <>
      <Text style={styles.question}>
        为什么提前结束？<Text style={styles.hint}>（必选）</Text>
      </Text>
      <View role="radiogroup" aria-label="为什么提前结束？" style={styles.reasons}>
        {EARLY_FINISH_REASONS.map((one) => (
          <Pressable
            key={one}
            role="radio"
            aria-checked={one === reason}
            style={[styles.reason, one === reason && styles.chosen]}
            onPress={() => {
              tapFeedback()
              // Pressing the chosen reason again leaves it chosen; a choice can be changed but not
              // taken away.
              setReason(one)
            }}
          >
            <Text style={[styles.reasonLabel, one === reason && styles.chosenLabel]}>{one}</Text>
          </Pressable>
        ))}
      </View>
    </>
  )

  // The hold button is disabled without a reason, and its callback checks the reason once more,
  // which also narrows the type from null to string for onConfirm.
  return (
    <BottomSheet
      name="提前结束本赛段"
      visible={visible}
      onClose={onCancel}
      closeLabel="取消"
      buttons={
        <>
          {isLying ? reasons : null}
          <HoldToConfirm
            label="按住 3 秒，结束本赛段"
            holdingLabel="继续按住…"
            disabledLabel="先选一个原因"
            disabled={reason === null}
            onComplete={() => reason && onConfirm(reason)}
          />
          <Pressable accessibilityRole="button" style={styles.cancel} onPress={onCancel}>
            <Text style={styles.cancelLabel}>取消，继续跑</Text>
          </Pressable>
        </>
      }
    >
      <Text style={styles.title}>提前结束本赛段？</Text>
      <Text style={styles.text}>
        你还没到终点区。结束后<Text style={styles.strong}>不能再继续本赛段</Text>，没验证的航点也不能补记。
      </Text>
      <Summary {...props} />
      <Warning {...props} />
      {isLying ? null : reasons}
    </BottomSheet>
  )
}

function Summary({ stageName, remainingM, waypoints, pendingPoints, pendingPasses }: EarlyFinishSheetProps) {
  // Each entry is either a pair or a falsy value, and the filter keeps just the pairs. With
  // stageName null, remainingM 1200 and waypoints 3 of 5, three rows remain: distance, waypoints
  // and pending data. A remainingM of null still gets its row, because only undefined drops it;
  // formatRemaining then words the unknown distance. The labels serve as React keys, so they must
  // stay distinct.
  const rows = [
    stageName && ['赛段', stageName],
    remainingM !== undefined && ['离终点', formatRemaining(remainingM)],
    waypoints && ['已验证航点', `${formatCount(waypoints.validated)} / ${formatCount(waypoints.total)}`],
    ['待补传', `${formatCount(pendingPoints)} 个点 · ${formatCount(pendingPasses)} 条过点`],
  ].filter((row): row is [string, string] => Array.isArray(row))
  return (
    <View style={styles.summary}>
      {rows.map(([label, value]) => (
        <View key={label} style={styles.row}>
          <Text style={styles.rowLabel}>{label}</Text>
          <Text style={styles.rowValue}>{value}</Text>
        </View>
      ))}
    </View>
  )
}

function Warning({ waypoints }: EarlyFinishSheetProps) {
  // With 3 of 5 validated this is 2 and the sentence appears; at 0, or without waypoints, only the
  // general advice remains.
  const left = waypoints ? waypoints.total - waypoints.validated : 0
  return (
    <View style={styles.warning}>
      <Text style={styles.warningText}>
        {left > 0 ? `还有 ${formatCount(left)} 个航点没验证。` : null}
        车坏了、退赛才需要提前结束；只是信号不好、路书卡住，<Text style={styles.strong}>不要结束</Text>
        ——退出全屏再进，或联系组织方。
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  title: { color: palette.text, fontSize: 20, lineHeight: 28, fontWeight: '800' },
  text: { color: palette.textSoft, fontSize: 15, lineHeight: 23 },
  strong: { color: palette.text, fontWeight: '800' },
  summary: { gap: 8, padding: 14, borderRadius: 14, backgroundColor: palette.surfaceRaised },
  row: { flexDirection: 'row', justifyContent: 'space-between', gap: 16 },
  rowLabel: { flexShrink: 0, color: palette.textMuted, fontSize: 14, lineHeight: 20 },
  rowValue: { flexShrink: 1, color: palette.text, fontSize: 14, lineHeight: 20, fontWeight: '700', textAlign: 'right' },
  warning: { padding: 14, borderRadius: 14, borderWidth: 1, borderColor: palette.warning },
  warningText: { color: palette.textSoft, fontSize: 14, lineHeight: 21 },
  question: { color: palette.text, fontSize: 16, lineHeight: 23, fontWeight: '700' },
  hint: { color: palette.textMuted, fontSize: 13, fontWeight: '400' },
  // All four stay in sight on a small phone.
  reasons: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  reason: {
    minHeight: 48,
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 9,
    borderRadius: 999,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.bg,
  },
  chosen: { borderColor: palette.accent, backgroundColor: palette.accentSoft },
  reasonLabel: { color: palette.textSoft, fontSize: 14, fontWeight: '600' },
  chosenLabel: { color: palette.accentText, fontWeight: '800' },
  cancel: { minHeight: 48, alignItems: 'center', justifyContent: 'center' },
  cancelLabel: { color: palette.textSoft, fontSize: 15, fontWeight: '700' },
})
