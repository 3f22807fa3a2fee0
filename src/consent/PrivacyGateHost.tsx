/*
 * Puts a modal over the app that asks for consent to the privacy policy, driven by the status and
 * `promptOpen` in the privacy store. On a first decision, a no leads from the guide card to a
 * reminder card, which offers browsing or leaving. When a feature asks again in browse mode, a no
 * just closes the prompt. The buttons call the store's actions, and the modal follows from the
 * status that these set.
 */
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { exitApp } from '@/platform/appControl'
import { CHAT_ENABLED } from '@/server/buildFlags'
import { PillButton } from '@/ui/PillButton'
import { Card, CardChoice, CardModal } from '@/ui/sheets/CardModal'
import { palette } from '@/ui/theme'
import { closeReaderIfOpen, PolicyLink } from './PolicyLink'
import { PolicyReaderInline } from './policies/PolicyReader'
import { usePolicyReader } from './policies/policyReader'
import { usePrivacyStore } from './privacyStore'

/**
 * The consent gate: in front of the app until the user has decided, and over it when a feature asks again in
 * browse mode. Nothing but its buttons closes it.
 */
export function PrivacyGateHost() {
  // 'loading' and 'agreed' both give false, so the gate stays away until the stored decision has
  // been read. `promptOpen` counts in browse mode alone.
  const visible = usePrivacyStore(
    ({ status, promptOpen }) => status === 'needed' || (status === 'browse' && promptOpen),
  )
  const reading = usePolicyReader((state) => state.kind !== null)
  // The back key gets `closeReaderIfOpen` and nothing more: with no document open, it does
  // nothing. The overlay goes as soon as `visible` turns false, before the modal's exit is over,
  // so that the reader no longer counts this gate as a host.
  return (
    <CardModal
      visible={visible}
      name="个人信息保护"
      onBack={closeReaderIfOpen}
      covered={reading}
      overlay={visible && <PolicyReaderInline />}
    >
      <GateCards />
    </CardModal>
  )
}

/** Mounted with each showing of the gate, which so begins with the guide. */
function GateCards() {
  const { status, promptOpen, agree, browse, closePrompt } = usePrivacyStore()
  // Kept here and not in the store: a first no is no decision yet, and the status stays 'needed'.
  const [declined, setDeclined] = useState(false)
  const prompted = status === 'browse' && promptOpen

  // After "browse" is pressed, `declined` is still true while the modal leaves, which keeps the
  // reminder on the card until it is gone. A feature may ask again in that moment; `prompted` then
  // has to win, or the user would see the reminder instead of the guide.
  if (declined && !prompted) return <ReminderCard onAgree={agree} onBrowse={browse} onExit={exitApp} />
  return <GuideCard onAgree={agree} onDisagree={prompted ? closePrompt : () => setDeclined(true)} />
}

function GuideCard({ onAgree, onDisagree }: { onAgree: () => void; onDisagree: () => void }) {
  // The wording follows `CHAT_ENABLED`, here and on the reminder card, so that both name the group
  // chat only in builds that have it.
  return (
    <Card
      title="个人信息保护指引"
      buttons={<CardChoice no={{ label: '不同意', onPress: onDisagree }} yes={{ label: '同意', onPress: onAgree }} />}
    >
      <Text style={styles.text}>
        欢迎使用Ranvik！我们依据最新的法律法规要求，制定了
        <PolicyLink kind="terms" />和<PolicyLink kind="privacy" />
        。请你在使用前务必审慎阅读、充分理解各条款，特别是：
      </Text>
      <Text style={styles.text}>
        1. 为了向你提供活动报名、路书计时{CHAT_ENABLED ? '和活动群' : '和活动通知'}
        服务，我们会收集你的手机号、报名信息；报名信息只提供给你报名的活动组织方。
      </Text>
      <Text style={styles.text}>2. 定位、相机、相册权限均不会默认开启，只在你使用相关功能时单独征求你的同意。</Text>
      <Text style={styles.text}>3. 你可以在「我的 → 设置」里查看、更正、删除个人信息，撤回授权或注销账号。</Text>
      <Text style={styles.text}>如你同意，请点击「同意」开始使用我们的服务。</Text>
    </Card>
  )
}

/**
 * `onExit` leaves the status as it is; of the three, it is the one that settles nothing.
 */
interface ReminderCardProps {
  onAgree: () => void
  onBrowse: () => void
  onExit: () => void
}

function ReminderCard({ onAgree, onBrowse, onExit }: ReminderCardProps) {
  return (
    <Card
      title="温馨提示"
      buttons={
        <View style={styles.stack}>
          <PillButton label="同意并继续" onPress={onAgree} />
          <PillButton label="进入基础浏览模式" kind="outlined" onPress={onBrowse} />
          <PillButton label="退出应用" kind="quiet" onPress={onExit} />
        </View>
      }
    >
      <Text style={styles.text}>
        我们非常重视对你个人信息的保护。如果不同意
        <PolicyLink kind="privacy" />
        ，你仍可以进入<Text style={styles.strong}>基础浏览模式</Text>
        ，浏览公开的活动和路线，但无法登录、报名、计时{CHAT_ENABLED ? '和使用活动群' : '和接收活动通知'}。
      </Text>
    </Card>
  )
}

const styles = StyleSheet.create({
  text: { color: palette.textSoft, fontSize: 15, lineHeight: 24 },
  strong: { color: palette.text, fontWeight: '700' },
  stack: { gap: 10, paddingHorizontal: 24, paddingBottom: 12 },
})
