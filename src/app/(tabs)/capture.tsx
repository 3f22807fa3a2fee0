export { CaptureScreen as default } from '@/capture/captureTab/CaptureScreen'
