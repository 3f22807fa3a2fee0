export { StopwatchScreen as default } from '@/tools/stopwatch/StopwatchScreen'
