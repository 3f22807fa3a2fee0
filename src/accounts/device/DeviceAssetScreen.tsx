/*
 * Frames the binding section as a settings page, with a note that only tablets issued by the
 * platform need a number.
 */
import { Text } from 'react-native'
import { Panel } from '@/ui/screenKit'
import { listStyles, SettingsPage } from '@/ui/settingsKit'
import { DeviceAssetSection } from './DeviceAssetSection'

export const DeviceAssetScreen = () => (
  <SettingsPage back="设置" title="本机资产编号">
    <Text style={listStyles.note}>
      平台配发的平板装机时绑一次，管理台「设备」页就能把这台机器和台账对上。参与者自己的手机不用绑。
    </Text>
    <Panel>
      <DeviceAssetSection />
    </Panel>
  </SettingsPage>
)
