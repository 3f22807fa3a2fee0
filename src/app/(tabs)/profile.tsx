export { ProfileScreen as default } from '@/support/profile/ProfileScreen'
