export { DataSyncScreen as default } from '@/support/dataSync/DataSyncScreen'
