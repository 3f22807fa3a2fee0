/*
 * Shows a waiting card with a spinner and a list of steps that are ticked off by elapsed time
 * alone. The parent hands in the moment the wait began; a clock value derives the current step
 * from it, and the step picks each row's icon and colour.
 */
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { CARD, palette } from '@/ui/theme'
import { useNow } from '@/ui/useNow'

/**
 * The texts serve as React keys too, so they must differ. The length of the list sets where the
 * progress stops.
 */
const GENERATION_STEPS = ['整理这一程的成绩和过点记录', 'AI 正在执笔', '核对文章里的每一个数字']
const STEP_MS = 8000

/** While the server writes. The steps follow the clock from the opening of the page on, not the server. */
export function StoryProgress({ openedAt }: { openedAt: number }) {
  const time = useNow(1000)
  // With openedAt 10 s ago, floor(10000 / 8000) = 1, the second step. From 16 s on it stays at
  // index 2, so the last step is never ticked here. A clock reading before openedAt counts as 0.
  const current = Math.min(GENERATION_STEPS.length - 1, Math.floor(Math.max(0, time - openedAt) / STEP_MS))

  return (
    <View style={styles.card}>
      <ActivityIndicator size="large" color={palette.accent} />
      <Text role="heading" style={styles.title}>
        正在写你的旅程故事
      </Text>
      <View style={styles.steps}>
        {GENERATION_STEPS.map((step, index) => (
          <View key={step} style={styles.step}>
            <Glyph
              name={index < current ? 'checkmark-circle' : index === current ? 'ellipse' : 'ellipse-outline'}
              size={16}
              color={index < current ? palette.success : index === current ? palette.accent : palette.textMuted}
            />
            <Text style={[styles.text, index > current && styles.muted]}>{step}</Text>
          </View>
        ))}
      </View>
      <Text style={styles.note}>大约半分钟。可以先离开，写好后在「我的旅程故事」里。</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: 18, marginTop: 24, padding: 24, borderRadius: 20, ...CARD },
  title: { textAlign: 'center', fontSize: 19, lineHeight: 27, fontWeight: '800', color: palette.text },
  steps: { gap: 12 },
  step: { flexDirection: 'row', alignItems: 'center', gap: 9 },
  text: { flexShrink: 1, fontSize: 14.5, lineHeight: 21, color: palette.text },
  muted: { color: palette.textMuted },
  note: { textAlign: 'center', fontSize: 13, lineHeight: 20, color: palette.textMuted },
})
