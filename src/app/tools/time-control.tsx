export { TimeControlScreen as default } from '@/tools/timeCards/TimeControlScreen'
