/*
 * Shows the inventory number of this installation and lets the user change it. A choice in the
 * picker passes through a confirming dialog, is then stored on the device, and is last reported to
 * the server. The picker is mounted only while editing, in place of the closed row.
 */
import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { getAssetNo, setAssetNo } from '@/session/deviceIdentity'
import { reportThisDevice } from '@/session/deviceReports'
import { currentAccessToken } from '@/session/signedInUser'
import { appAlert } from '@/ui/dialogs/dialogs'
import { InfoRow, palette } from '@/ui/screenKit'
import { AssetPicker } from './AssetPicker'

/** Binds this installation to a device of the platform's inventory. */
export function DeviceAssetSection() {
  const [assetNo, setOwnAssetNo] = useState<string | null>(null)
  const [editing, setEditing] = useState(false)
  const [busy, setBusy] = useState(false)

  useEffect(() => {
    // Reading the stored number takes a moment; an answer after unmount is dropped.
    let open = true
    getAssetNo().then((stored) => open && setOwnAssetNo(stored))
    return () => {
      open = false
    }
  }, [])

  // The number is stored before the report, which is given only the token and not the number. What
  // setAssetNo returns is shown, not what was asked for.
  async function bind(next: string | null) {
    setBusy(true)
    setOwnAssetNo(await setAssetNo(next ?? ''))
    setBusy(false)
    setEditing(false)
    const accessToken = currentAccessToken()
    // Not awaited, so the picker closes without waiting for the network. Without a token the
    // binding stays on the device for now.
    if (accessToken) void reportThisDevice(accessToken)
  }

  // Cancelling leaves both the binding and the open picker as they are.
  const ask = (next: string | null, question: string) =>
    appAlert('确认操作', question, [
      { text: '取消', style: 'cancel' },
      { text: '确认', onPress: () => void bind(next) },
    ])

  if (editing) {
    return <AssetPicker assetNo={assetNo} busy={busy} onChoose={ask} onClose={() => setEditing(false)} />
  }
  return (
    <View style={styles.closed}>
      <View style={styles.value}>
        <InfoRow label="本机资产编号" value={assetNo ?? '未绑定'} />
      </View>
      <Pressable role="button" onPress={() => setEditing(true)} style={styles.change}>
        <Text style={styles.link}>{assetNo ? '更换' : '绑定'}</Text>
      </Pressable>
    </View>
  )
}

/**
 * The link's text is small, so its pressable area is kept at 44 by 44 or more.
 */
const styles = StyleSheet.create({
  closed: { flexDirection: 'row', alignItems: 'center', gap: 16 },
  value: { flex: 1 },
  change: { minWidth: 44, minHeight: 44, alignItems: 'flex-end', justifyContent: 'center' },
  link: { fontSize: 13, lineHeight: 20, fontWeight: '700', color: palette.accentText },
})
