/*
 * Shows the app's version, a check for updates, who runs the app and, where the environment has a
 * label, which server it talks to. The screen itself only lays out constants and build settings.
 * UpdateRow does the one piece of work: it starts a check through the update store, reads progress
 * and result from there, and keeps just its own message.
 */
import { useState } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'
import { APP_FILING_NO, CONTACT_EMAIL, OFFICIAL_SITE, OPERATOR } from '@/consent/policies/operator'
import { openLink } from '@/platform/otherApps/links'
import { appConfig } from '@/server/appConfig'
import { displayApiAddress, environmentLabel } from '@/server/serverAddress'
import { ListGroup, ListRow, SettingsPage } from '@/ui/settingsKit'
import { palette } from '@/ui/theme'
import icon from '../../../assets/icon.png'
import { downloadPage } from '../updates/openUpdate'
import { useAppUpdateStore, useHasUpdate } from '../updates/updateStore'
import { resolveAppVersion } from './appVersion'

export function AboutScreen() {
  // Without a label the whole group for test builds is left out.
  const environment = environmentLabel(appConfig.apiEnvironment)
  return (
    <SettingsPage title="关于Ranvik" back="设置">
      <View style={styles.brand}>
        <Image source={icon} aria-hidden style={styles.icon} />
        <Text style={styles.name}>Ranvik</Text>
        <Text style={styles.line}>{`为探索而生 · 版本 ${resolveAppVersion()}`}</Text>
      </View>
      <ListGroup title="版本">
        <UpdateRow />
        <ListRow icon="globe-outline" label="官网下载" onPress={() => void openLink(downloadPage()).catch(() => {})} />
      </ListGroup>
      <ListGroup title="运营信息">
        <ListRow icon="business-outline" label="运营者" value={OPERATOR} />
        {APP_FILING_NO ? <ListRow icon="document-outline" label="App 备案号" value={APP_FILING_NO} /> : null}
        <ListRow icon="mail-outline" label="联系邮箱" value={CONTACT_EMAIL} />
        <ListRow icon="globe-outline" label="官网" value={OFFICIAL_SITE} />
      </ListGroup>
      {environment ? (
        <ListGroup title="测试包才有">
          <ListRow icon="flask-outline" label="环境" value={environment} />
          <ListRow icon="server-outline" label="服务器" value={displayApiAddress(appConfig.apiBaseUrl)} />
        </ListGroup>
      ) : null}
    </SettingsPage>
  )
}

/**
 * Shows progress, a known update, the message of the last check, or nothing, in that order of
 * precedence. `detail` is cleared while `value` has something to say, so the two don't appear
 * together.
 */
function UpdateRow() {
  // Progress and result live in the store, so an update found by an earlier check shows here
  // without a tap.
  const { checking, result, check } = useAppUpdateStore()
  const hasUpdate = useHasUpdate()
  // Holds only the outcomes that `known` doesn't cover: the check failed, or there is nothing
  // newer.
  const [message, setMessage] = useState<string>()

  async function checkNow() {
    // Drops the previous answer, which would otherwise show again after a check that sets no
    // message.
    setMessage(undefined)
    const found = await check({ manual: true })
    // A found update sets no message, because `known` already names it.
    if (!found) setMessage('暂时查不到新版本，请检查网络后再试')
    else if (found.update === 'none') setMessage(`已是最新版本（${resolveAppVersion()}）`)
  }

  // A latest version named 2.4.0 reads "2.4.0 可更新".
  const known = hasUpdate ? `${result?.latest?.versionName} 可更新` : undefined
  return (
    <ListRow
      icon="cloud-download-outline"
      label="检查更新"
      // Below the label: it is a sentence.
      detail={checking || known ? undefined : message}
      value={checking ? '正在检查…' : known}
      valueTone={hasUpdate ? 'accent' : undefined}
      dot={hasUpdate && '有新版本'}
      onPress={checkNow}
    />
  )
}

const styles = StyleSheet.create({
  brand: { alignItems: 'center', gap: 8, paddingVertical: 12 },
  icon: { width: 72, height: 72, borderRadius: 18 },
  name: { fontSize: 20, lineHeight: 27, fontWeight: '800', color: palette.text },
  line: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
})
