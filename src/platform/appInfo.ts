import { requireOptionalNativeModule } from 'expo'

export interface AppInfoModule {
  /** The package id of the app that installed this one; null when the system doesn't know. */
  installSource(): string | null
  packageName(): string | null
}

/** The app's own native module that knows where this installation came from; null in a build without it. */
export const RanvikAppInfo = requireOptionalNativeModule<AppInfoModule>('RanvikAppInfo')
