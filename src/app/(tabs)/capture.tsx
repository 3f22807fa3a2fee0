export { CaptureScreen as default } from '@/discover/captureTab/CaptureScreen'
