export { NotificationSettingsScreen as default } from '@/messaging/notifications/NotificationSettingsScreen'
