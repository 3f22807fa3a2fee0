/*
 * Lists the platform's inventory so that the user can pick the number this installation is bound
 * to. Nothing is bound here: a tap hands the chosen number, or null for a release, to the parent
 * along with the question to confirm. The options are loaded for the signed-in user, and without
 * one a hint takes the place of the list.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { ofTable } from '@/server/readers'
import { getOrCreateDeviceId } from '@/session/deviceIdentity'
import { type DeviceAssetOption, fetchDeviceAssetOptions } from '@/session/deviceReports'
import { useSignedInUser } from '@/session/signedInUser'
import { formStyles } from '@/ui/formKit'
import { LoadFailed } from '@/ui/loading/LoadFailed'
import { type Loaded, useLoaded } from '@/ui/loading/useLoaded'
import { palette, SecondaryButton, StatusTag } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'

interface AssetListProps {
  loaded: Loaded<DeviceAssetOption[]>
  /** What this installation is bound to now. */
  assetNo: string | null
  /**
   * Disables the entries while a binding is being stored, so that a second choice cannot cut in.
   */
  busy: boolean
  /** Null stands for no binding. */
  onChoose: (next: string | null, question: string) => void
}

interface AssetPickerProps extends Omit<AssetListProps, 'loaded'> {
  /**
   * Closes the picker without a choice.
   */
  onClose: () => void
}

/**
 * Everything but onClose goes on to the list unchanged.
 */
export function AssetPicker({ onClose, ...list }: AssetPickerProps) {
  const user = useSignedInUser()
  // Without a user the key is null instead of a name, and the hint below is drawn whatever loaded
  // holds.
  const loaded = useLoaded(user && 'device-assets', () => loadOptions(user?.accessToken ?? ''), '读取台账失败。')
  return (
    <View style={styles.picker}>
      <Text style={formStyles.muted}>照机身标签选一个编号。台账里没有的，先在管理台「设备」页加进去。</Text>
      {user ? (
        <AssetList loaded={loaded} {...list} />
      ) : (
        <Text role="alert" style={formStyles.warn}>
          需要先登录才能读取台账。
        </Text>
      )}
      <View style={styles.buttons}>
        <SecondaryButton size="compact" icon="close-outline" label="取消" onPress={onClose} />
        <SecondaryButton size="compact" icon="refresh-outline" label="刷新" onPress={loaded.reload} />
      </View>
    </View>
  )
}

/**
 * The device id goes along because each option tells whether it is bound to this very device.
 */
const loadOptions = async (accessToken: string) =>
  fetchDeviceAssetOptions({ accessToken, deviceId: await getOrCreateDeviceId() })

function AssetList({ loaded, assetNo, busy, onChoose }: AssetListProps) {
  const { data: options, error } = loaded
  // Tested before the data, so a failure is shown even if options are at hand. After it, missing
  // data means that loading goes on, and an empty list that the inventory has no devices.
  if (error) return <LoadFailed {...loaded} />
  if (!options) return <Text style={formStyles.muted}>正在读取台账…</Text>
  if (options.length === 0) return <Text style={formStyles.muted}>台账里还没有设备。</Text>
  return (
    <ScrollView nestedScrollEnabled style={styles.list}>
      {assetNo ? (
        <Entry
          name="不绑定"
          details={`解除本机与 ${assetNo} 的绑定`}
          disabled={busy}
          onPress={() => onChoose(null, `确认解除本机与 ${assetNo} 的绑定？`)}
        />
      ) : null}
      {options.map((option) => (
        <Entry
          key={option.assetNo}
          name={option.assetNo}
          details={describe(option)}
          binding={option}
          disabled={busy}
          onPress={() =>
            onChoose(
              option.assetNo,
              isBoundElsewhere(option)
                ? `${option.assetNo} 已被其他设备绑定，确认转绑到本机？`
                : `确认将本机绑定为 ${option.assetNo}？`,
            )
          }
        />
      ))}
    </ScrollView>
  )
}

/**
 * A type missing from this table is shown as the server names it, such as satellite_messenger.
 */
const DEVICE_TYPES: Record<string, string> = { tablet: '平板', phone: '手机' }
/**
 * A state missing from this table is left out of the description.
 */
const STATES: Record<string, string> = { in_service: '在役', spare: '备用', repair: '维修中' }

/**
 * Empty pieces are filtered out before joining, so no separator is left over. A tablet 'MatePad
 * 11' in repair gives '平板 · MatePad 11 · 维修中'; without a model it would be '平板 · 维修中'.
 */
const describe = ({ deviceType, model, status }: DeviceAssetOption) =>
  [ofTable(DEVICE_TYPES, deviceType) ?? deviceType, model, STATES[status]].filter(Boolean).join(' · ')

/**
 * Needs both flags, as bound by itself does not say to which device. It decides whether the
 * question warns of taking the number from another device.
 */
const isBoundElsewhere = (option: DeviceAssetOption) => option.bound && !option.boundToThisDevice

interface EntryProps {
  name: string
  details: string
  /**
   * Left out for the entry that releases the binding, which then has no tag.
   */
  binding?: DeviceAssetOption
  disabled: boolean
  onPress: () => void
}

function Entry({ name, details, binding, disabled, onPress }: EntryProps) {
  // Tested before bound in both the label and the tone, so this device's own number reads '本机' and
  // not as taken by another.
  const own = binding?.boundToThisDevice
  return (
    <Tappable disabled={disabled} onPress={onPress} style={[styles.entry, own && styles.ownEntry]}>
      <View style={styles.texts}>
        <Text style={styles.name}>{name}</Text>
        <Text style={formStyles.muted}>{details}</Text>
      </View>
      {binding ? (
        <StatusTag
          label={own ? '本机' : binding.bound ? '已被其他设备绑定' : '未绑定'}
          tone={own ? 'accent' : binding.bound ? 'warning' : 'muted'}
        />
      ) : null}
    </Tappable>
  )
}

/**
 * The list stops growing at a height of 320 and scrolls inside the page, which keeps the buttons
 * below it within reach.
 */
const styles = StyleSheet.create({
  picker: { gap: 12 },
  list: { maxHeight: 320 },
  entry: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 10,
    paddingVertical: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.border,
  },
  ownEntry: { backgroundColor: palette.accentSoft },
  texts: { flex: 1, gap: 2 },
  name: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  buttons: { flexDirection: 'row', gap: 10 },
})
