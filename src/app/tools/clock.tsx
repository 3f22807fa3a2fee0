export { ClockScreen as default } from '@/tools/clock/ClockScreen'
