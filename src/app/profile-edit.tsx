export { ProfileEditScreen as default } from '@/accounts/profile/ProfileEditScreen'
