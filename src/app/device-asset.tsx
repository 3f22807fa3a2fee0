export { DeviceAssetScreen as default } from '@/accounts/device/DeviceAssetScreen'
