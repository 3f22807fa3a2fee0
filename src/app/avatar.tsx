export { AvatarScreen as default } from '@/accounts/profile/AvatarScreen'
