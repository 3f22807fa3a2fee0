export { AppearanceScreen as default } from '@/frame/appearance/AppearanceScreen'
