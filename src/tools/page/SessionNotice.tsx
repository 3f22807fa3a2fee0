/*
 * Shows what keeps a tool from running, with one button that leads to the remedy. The session's
 * state picks everything: nothing when ready, a line of text while checking, and otherwise a panel
 * from a table of title, reason and action.
 */
import { usePathname } from 'expo-router'
import { StyleSheet, Text } from 'react-native'
import { usePrivacyStore } from '@/consent/privacyStore'
import { openAppSettings } from '@/platform/otherApps/links'
import { goLoginForTool } from '../access/goLoginForTool'
import type { ToolSessionState } from '../access/useToolSession'
import { ToolButton } from './buttons'
import { Panel } from './cards'
import { tp } from './toolPalette'

interface SessionNoticeProps {
  state: ToolSessionState
  /** The tool's name; the reasons begin with it. */
  what: string
}

/** What a tool lacks, and the way to it. */
export function SessionNotice({ state, what }: SessionNoticeProps) {
  // Read before the early returns, because hooks must run in the same order on each drawing.
  const path = usePathname()
  if (state === 'ready') return null
  if (state === 'checking') return <Text style={styles.text}>正在准备定位…</Text>
  // Both returns above have narrowed `state` to these three keys, so a state added to the type
  // needs an entry here or a return of its own.
  const { title, reason, action, onPress } = {
    login: {
      title: '登录后可用',
      reason: '要读卫星定位，登录后才能使用。登录过以后，没信号的地方也能照常用。',
      action: '去登录',
      onPress: () => goLoginForTool(path),
    },
    consent: {
      title: '同意隐私政策后可用',
      reason: '要用到你的位置和网络。',
      action: '去同意',
      // Looks the store up at the press, so the notice doesn't subscribe to it.
      onPress: () => usePrivacyStore.getState().prompt(),
    },
    denied: {
      title: '没有定位权限',
      reason: '要读卫星定位。可以去系统设置里打开「Ranvik → 位置」。',
      action: '去设置',
      // `Promise.resolve` accepts a plain result as well as a promise; a rejection is dropped and
      // the notice simply stays.
      onPress: () => void Promise.resolve(openAppSettings()).catch(() => {}),
    },
  }[state]
  return (
    <Panel style={styles.notice}>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      <Text style={styles.text}>
        {what}
        {reason}
      </Text>
      <ToolButton tone="primary" label={action} onPress={onPress} flex={0} />
    </Panel>
  )
}

const styles = StyleSheet.create({
  notice: { gap: 8 },
  title: { fontSize: 17, lineHeight: 24, fontWeight: '800', color: tp.text },
  text: { fontSize: 14.5, lineHeight: 22, color: tp.textSoft },
})
