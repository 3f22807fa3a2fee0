export { InclineScreen as default } from '@/tools/incline/InclineScreen'
