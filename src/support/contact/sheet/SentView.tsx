/*
 * Confirms that a lead or a feedback was sent, with the texts of the given tab. After a lead it
 * also offers a link to the public page for organizers.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { openInAppBrowser } from '@/platform/otherApps/links'
import { publicPageBase } from '@/server/appConfig'
import { formStyles } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/theme'
import type { ContactTab } from '../contactForms'

/**
 * Typed as a Record over ContactTab, so a new tab doesn't compile until it has its texts here.
 */
const TEXTS: Record<ContactTab, { title: string; body: string }> = {
  lead: {
    title: '已收到你的想法',
    body: '我们会在 3 个工作日内打电话给你（来电可能显示为陌生号码，请留意接听）',
  },
  feedback: {
    title: '已收到，谢谢你',
    body: '我们会认真看每一条。处理有进展会在「我的 → 反馈问题 → 我的反馈」里告诉你。',
  },
}

/**
 * A page that fails to open is passed over silently: the link is an extra, and what was sent is
 * not affected by it.
 */
export const SentView = ({ tab }: { tab: ContactTab }) => (
  <View style={styles.view}>
    <Glyph name="checkmark-circle" size={52} color={palette.success} />
    <Text role="heading" style={styles.title}>
      {TEXTS[tab].title}
    </Text>
    <Text style={[formStyles.body, styles.body]}>{TEXTS[tab].body}</Text>
    {tab === 'lead' ? (
      <Pressable
        role="link"
        style={styles.link}
        onPress={() => void openInAppBrowser(`${publicPageBase}/organizers`).catch(() => {})}
      >
        <Glyph name="help-outline" size={20} color={palette.accent} />
        <View style={styles.linkTexts}>
          <Text style={formStyles.label}>先看看组织方能做什么</Text>
          <Text style={formStyles.muted}>路书设计、电子计时、成绩发布、活动回顾</Text>
        </View>
        <Glyph name="chevron-forward" size={16} color={palette.textMuted} />
      </Pressable>
    ) : null}
  </View>
)

/**
 * The view centres its children, so the link needs `stretch` to span the full width; its texts
 * then take what the two icons leave.
 */
const styles = StyleSheet.create({
  view: { alignItems: 'center', gap: 12, paddingVertical: 16 },
  title: { fontSize: 20, lineHeight: 27, fontWeight: '800', color: palette.text },
  body: { textAlign: 'center' },
  link: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: palette.border,
  },
  linkTexts: { flex: 1, gap: 2 },
})
