/*
 * Lists the services that receive personal information, each in a panel with its company, purpose,
 * collected information and a link to its policy. The entries come from THIRD_PARTY_SDKS, so a
 * service is added there and needs no change here.
 */
import { Pressable, StyleSheet, Text } from 'react-native'
import { openInAppBrowser } from '@/platform/otherApps/links'
import { Panel, palette } from '@/ui/screenKit'
import { listStyles, SettingsPage } from '@/ui/settingsKit'
import { THIRD_PARTY_SDKS } from './thirdPartySdks'

/**
 * Names serve as keys and must differ. The three lines are keyed by their own text, which stays
 * distinct through the prefixes even if two values are equal.
 */
export const ThirdPartySdksScreen = () => (
  <SettingsPage title="第三方信息共享清单" back="设置">
    <Text style={listStyles.note}>
      下面是会收到你个人信息的第三方服务。导航时跳转到你手机上已安装的地图 App，不向它们传你的个人信息。
    </Text>
    {THIRD_PARTY_SDKS.map(({ name, company, purpose, info, policy, policyLabel }) => (
      <Panel key={name}>
        <Text role="heading" aria-level={2} style={styles.name}>
          {name}
        </Text>
        {[`所属公司：${company}`, `使用目的：${purpose}`, `收集的信息：${info}`].map((line) => (
          <Text key={line} style={styles.line}>
            {line}
          </Text>
        ))}
        <Pressable role="link" style={styles.link} onPress={() => void openInAppBrowser(policy).catch(() => {})}>
          <Text style={styles.linkText}>{policyLabel}</Text>
        </Pressable>
      </Panel>
    ))}
    <Text style={listStyles.note}>接入新的第三方服务之前，我们会先更新这份清单和隐私政策，再发布新版本。</Text>
  </SettingsPage>
)

/**
 * `link` is taller than its text to leave room for a finger.
 */
const styles = StyleSheet.create({
  name: { fontSize: 15, lineHeight: 22, fontWeight: '700', color: palette.text },
  line: { fontSize: 13.5, lineHeight: 21, color: palette.textSoft },
  link: { minHeight: 44, justifyContent: 'center' },
  linkText: { fontSize: 13.5, lineHeight: 20, color: palette.accentText },
})
