export { RootLayout as default } from '@/frame/RootLayout'
export { BrokenScreen as ErrorBoundary } from '@/frame/ScreenBoundary'

/** A page that was opened by its address has the tabs beneath it, which bring the user's data up. */
export const unstable_settings = { initialRouteName: '(tabs)' }
