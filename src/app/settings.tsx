export { SettingsScreen as default } from '@/support/settings/SettingsScreen'
