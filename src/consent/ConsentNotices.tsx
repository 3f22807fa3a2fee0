/*
 * Draws a slim banner and a full notice that point a user without consent to the privacy gate.
 * Both buttons call the privacy store's `prompt`, which sets `promptOpen`; `PrivacyGateHost`
 * reacts to that while the status is 'browse'. The banner checks the status itself and can be
 * placed on a screen unconditionally, whereas the notice leaves that check to its caller.
 */
import { StyleSheet, Text, View } from 'react-native'
import { PillButton } from '@/ui/PillButton'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import { usePrivacyStore } from './privacyStore'

/** Reminds of browse mode on a screen that works without consent; nothing in any other mode. */
export function BrowseModeBanner() {
  const { status, prompt } = usePrivacyStore()
  // This also hides the banner while the status is still 'loading', so it can't flash up before
  // the stored decision is known.
  if (status !== 'browse') return null
  return (
    <Tappable onPress={prompt} style={styles.banner} dim={0.85}>
      <Text style={styles.bannerText}>浏览模式 · 登录、报名需先同意隐私政策</Text>
      <Text style={styles.bannerAction}>去同意</Text>
    </Tappable>
  )
}

/** Stands in place of a screen's content in browse mode. `what` names the feature, as in "行程". */
export function ConsentRequiredNotice({ what }: { what: string }) {
  // The status isn't looked at here: the notice draws in any mode, so a screen has to choose
  // between it and its real content.
  const prompt = usePrivacyStore((state) => state.prompt)
  return (
    <View style={styles.notice}>
      <Text style={styles.title} accessibilityRole="header">
        当前是基础浏览模式
      </Text>
      <Text style={styles.body}>同意隐私政策后才能使用{what}。</Text>
      <PillButton label="去同意" onPress={prompt} />
    </View>
  )
}

const styles = StyleSheet.create({
  banner: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: 'rgba(255,90,31,0.32)',
    backgroundColor: palette.accentSoft,
  },
  bannerText: { flex: 1, color: palette.textSoft, fontSize: 13, lineHeight: 19 },
  bannerAction: { color: palette.accentText, fontSize: 13, lineHeight: 19, fontWeight: '700' },
  notice: { alignItems: 'center', gap: 8, paddingHorizontal: 24, paddingVertical: 64 },
  title: { color: palette.text, fontSize: 18, lineHeight: 25, fontWeight: '700', textAlign: 'center' },
  body: { marginBottom: 12, color: palette.textSoft, fontSize: 15, lineHeight: 23, textAlign: 'center' },
})
