export { CollectedInfoScreen as default } from '@/support/about/CollectedInfoScreen'
