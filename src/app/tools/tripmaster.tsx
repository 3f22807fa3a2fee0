export { TripmasterScreen as default } from '@/tools/tripmaster/TripmasterScreen'
