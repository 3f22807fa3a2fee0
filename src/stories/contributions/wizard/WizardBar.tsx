import { Pressable, StyleSheet, Text, View } from 'react-native'
import { BackButton } from '@/ui/screen/PageTopBar'
import { READABLE_WIDTH } from '@/ui/screen/readableWidth'
import { palette } from '@/ui/theme'
import { STEPS } from '../draftChecks'

interface WizardBarProps {
  title: string
  step: number
  onBack: () => void
  /** Null for what the phone doesn't keep. */
  onSave: (() => void) | null
}

export const WizardBar = ({ title, step, onBack, onSave }: WizardBarProps) => (
  <View style={styles.top}>
    <View style={styles.bar}>
      <View style={styles.side}>
        <BackButton label={step > 0 ? '上一步' : '返回'} onPress={onBack} />
      </View>
      <Text role="heading" numberOfLines={1} style={styles.title}>
        {title}
      </Text>
      <View style={[styles.side, styles.end]}>
        {onSave ? (
          <Pressable role="button" onPress={onSave} style={styles.action}>
            <Text style={[styles.label, styles.save]}>存草稿</Text>
          </Pressable>
        ) : null}
      </View>
    </View>
    <View style={styles.bars}>
      {STEPS.map((name, index) => (
        <View key={name} style={[styles.part, index <= step && styles.done]} />
      ))}
    </View>
    <Text style={styles.progress}>{`${step + 1}/${STEPS.length} · ${STEPS[step]}`}</Text>
  </View>
)

const styles = StyleSheet.create({
  top: {
    width: '100%',
    maxWidth: READABLE_WIDTH,
    alignSelf: 'center',
    gap: 6,
    paddingTop: 6,
    paddingBottom: 8,
    paddingHorizontal: 16,
  },
  bar: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8 },
  side: { flex: 1, alignItems: 'flex-start' },
  end: { alignItems: 'flex-end' },
  action: { minHeight: 44, minWidth: 44, flexDirection: 'row', alignItems: 'center', gap: 2 },
  label: { fontSize: 14, lineHeight: 20, color: palette.textSoft },
  save: { fontWeight: '700', color: palette.accentText },
  title: { flexShrink: 1, fontSize: 17, lineHeight: 24, fontWeight: '800', color: palette.text },
  bars: { flexDirection: 'row', gap: 6 },
  part: { flex: 1, height: 4, borderRadius: 2, backgroundColor: palette.borderStrong },
  done: { backgroundColor: palette.accent },
  progress: { fontSize: 13, lineHeight: 19, fontWeight: '700', color: palette.textMuted },
})
