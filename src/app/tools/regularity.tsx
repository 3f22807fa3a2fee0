export { RegularityScreen as default } from '@/tools/regularity/RegularityScreen'
