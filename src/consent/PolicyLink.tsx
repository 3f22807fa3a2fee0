import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native'
import { palette } from '@/ui/theme'
import type { PolicyKind } from './policies/policyDocument'
import { openPolicyReader, usePolicyReader } from './policies/policyReader'

const POLICY_NAMES: Record<PolicyKind, string> = { terms: '《用户协议》', privacy: '《隐私政策》' }

/** A policy's name inside a paragraph; a press opens the document. */
export const PolicyLink = ({ kind, style }: { kind: PolicyKind; style?: StyleProp<TextStyle> }) => (
  <Text accessibilityRole="link" style={[styles.link, style]} onPress={() => openPolicyReader(kind)}>
    {POLICY_NAMES[kind]}
  </Text>
)

/** For the back key of modals that show policy links: the document closes first. */
export function closeReaderIfOpen(): boolean {
  const { kind, close } = usePolicyReader.getState()
  if (!kind) return false
  close()
  return true
}

const styles = StyleSheet.create({ link: { color: palette.accentText, fontWeight: '700' } })
