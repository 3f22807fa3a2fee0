export { AboutScreen as default } from '@/support/about/AboutScreen'
