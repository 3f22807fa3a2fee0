export { AvatarScreen as default } from '@/accounts/avatar/AvatarScreen'
