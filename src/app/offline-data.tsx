export { OfflineDataScreen as default } from '@/support/offlineData/OfflineDataScreen'
