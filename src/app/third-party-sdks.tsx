export { ThirdPartySdksScreen as default } from '@/support/about/ThirdPartySdksScreen'
