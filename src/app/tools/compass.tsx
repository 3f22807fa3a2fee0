export { CompassScreen as default } from '@/tools/heading/CompassScreen'
