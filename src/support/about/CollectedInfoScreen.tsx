/*
 * Shows COLLECTED_INFO as one list, each entry with its feature, what is collected and why. A
 * sensitive entry is marked twice, by colour and by words added to its text, so the mark can be
 * read without seeing the colour. The entries are constants, so there is nothing to load.
 */
import { StyleSheet, Text, View } from 'react-native'
import { ListGroup, listStyles, SettingsPage } from '@/ui/settingsKit'
import { palette } from '@/ui/theme'
import { COLLECTED_INFO } from './collectedInfo'

/**
 * `feature` is the key, so two entries mustn't have the same one.
 */
export const CollectedInfoScreen = () => (
  <SettingsPage title="个人信息收集清单" back="设置">
    <Text style={listStyles.note}>按功能列出Ranvik收集的个人信息。报名信息只提供给你报名的那一场活动的组织方。</Text>
    <ListGroup>
      {COLLECTED_INFO.map(({ feature, info, purpose, sensitive }) => (
        <View key={feature} style={styles.entry}>
          <Text style={styles.feature}>{feature}</Text>
          <Text style={[styles.info, sensitive && styles.sensitive]}>
            {sensitive ? `${info}（敏感个人信息）` : info}
          </Text>
          <Text style={styles.purpose}>{purpose}</Text>
        </View>
      ))}
    </ListGroup>
  </SettingsPage>
)

const styles = StyleSheet.create({
  entry: {
    gap: 3,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.border,
  },
  feature: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  info: { fontSize: 14.5, lineHeight: 21, fontWeight: '700', color: palette.text },
  sensitive: { color: palette.warningText },
  purpose: { fontSize: 13, lineHeight: 20, color: palette.textSoft },
})
