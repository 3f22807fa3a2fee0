export { StageStartScreen as default } from '@/stage/start/StageStartScreen'
