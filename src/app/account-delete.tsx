export { AccountDeleteScreen as default } from '@/accounts/deletion/AccountDeleteScreen'
