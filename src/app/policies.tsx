export { PoliciesScreen as default } from '@/support/about/PoliciesScreen'
