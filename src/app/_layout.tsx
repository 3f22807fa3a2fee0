/** A link that starts the app opens its page above the tabs: there is a way back, and the start-up of the tabs runs. */
export const unstable_settings = { anchor: '(tabs)' }

export { RootLayout as default } from '@/frame/RootLayout'
export { BrokenScreen as ErrorBoundary } from '@/frame/ScreenBoundary'
