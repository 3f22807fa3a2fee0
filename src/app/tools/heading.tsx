export { HeadingScreen as default } from '@/tools/heading/HeadingScreen'
