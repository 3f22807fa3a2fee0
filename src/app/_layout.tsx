export { RootLayout as default } from '@/frame/RootLayout'
export { BrokenScreen as ErrorBoundary } from '@/frame/ScreenBoundary'
