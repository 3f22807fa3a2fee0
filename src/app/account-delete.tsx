export { AccountDeleteScreen as default } from '@/support/deletion/AccountDeleteScreen'
