/*
 * Draws the head of the wizard: the top bar with the way back and an optional save button, then
 * one bar per entry in `STEPS` and a line naming the current one. It holds no state; `step` drives
 * all of the progress display.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { READABLE_WIDTH } from '@/ui/screen/readableWidth'
import { palette } from '@/ui/theme'
import { STEPS } from '../draftChecks'

interface WizardBarProps {
  title: string
  /**
   * Counted from 0. With 2, the bars 0 to 2 are coloured and the text starts with 3, followed by
   * the title at index 2.
   */
  step: number
  /**
   * Called on every step, the first included; only the label of the way back changes there.
   */
  onBack: () => void
  /** Null for what the phone doesn't keep. */
  onSave: (() => void) | null
}

export const WizardBar = ({ title, step, onBack, onSave }: WizardBarProps) => (
  <View style={styles.top}>
    <PageTopBar title={title} back={step > 0 ? '上一步' : undefined} onBack={onBack}>
      {onSave ? (
        <Pressable role="button" onPress={onSave} style={styles.action}>
          <Text style={styles.save}>存草稿</Text>
        </Pressable>
      ) : null}
    </PageTopBar>
    <View style={styles.bars}>
      {STEPS.map((name, index) => (
        <View key={name} style={[styles.part, index <= step && styles.done]} />
      ))}
    </View>
    <Text style={styles.progress}>{`${step + 1}/${STEPS.length} · ${STEPS[step]}`}</Text>
  </View>
)

/**
 * `done` is listed after `part` where both apply, so its colour wins. `flex: 1` shares the width
 * equally among however many steps there are.
 */
const styles = StyleSheet.create({
  top: {
    width: '100%',
    maxWidth: READABLE_WIDTH,
    alignSelf: 'center',
    gap: 6,
    // The bar stands higher than other content begins.
    paddingTop: 22,
    paddingBottom: 8,
    paddingHorizontal: 16,
  },
  action: { minHeight: 44, minWidth: 44, justifyContent: 'center' },
  save: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.accentText },
  bars: { flexDirection: 'row', gap: 6 },
  part: { flex: 1, height: 4, borderRadius: 2, backgroundColor: palette.borderStrong },
  done: { backgroundColor: palette.accent },
  progress: { fontSize: 13, lineHeight: 19, fontWeight: '700', color: palette.textMuted },
})
