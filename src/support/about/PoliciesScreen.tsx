/*
 * Offers both policies in two ways: the rows open them in the app's reader, the links in the note
 * open them in the browser.
 */
import { Text } from 'react-native'
import { openPolicyReader } from '@/consent/policies/policyReader'
import { openPolicyInBrowser } from '@/consent/policyLinks'
import { ListGroup, ListRow, listStyles, SettingsPage } from '@/ui/settingsKit'
import { palette } from '@/ui/theme'

export const PoliciesScreen = () => (
  <SettingsPage title="隐私政策与用户协议" back="设置">
    <ListGroup>
      <ListRow icon="shield-checkmark-outline" label="隐私政策" onPress={() => openPolicyReader('privacy')} />
      <ListRow icon="document-text-outline" label="用户协议" onPress={() => openPolicyReader('terms')} />
    </ListGroup>
    <Text style={listStyles.note}>
      条款更新时，我们会在你下次打开 App 时再次请你确认。{'\n'}想在浏览器里看：
      <WebLink kind="privacy" label="隐私政策" />
      {' · '}
      <WebLink kind="terms" label="用户协议" />
    </Text>
  </SettingsPage>
)

/**
 * A Text rather than a Pressable, so that it flows within the sentence around it; the role
 * announces it as a link to screen readers.
 */
const WebLink = ({ kind, label }: { kind: 'privacy' | 'terms'; label: string }) => (
  <Text role="link" style={{ color: palette.accentText }} onPress={() => openPolicyInBrowser(kind)}>
    {label}
  </Text>
)
