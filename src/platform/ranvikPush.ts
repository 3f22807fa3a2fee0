import { requireOptionalNativeModule } from 'expo'

export interface RanvikPushModule {
  /** Whether this build has an account with the push channel. */
  configured(): boolean
  /** Gives the token by which the push channel finds this phone; rejects with a reason for the user. */
  register(): Promise<string>
}

/** The app's own native module for the push channel; null in a build without it. */
export const RanvikPush = requireOptionalNativeModule<RanvikPushModule>('RanvikPush')
