import type { RanvikPushModule } from './ranvikPush'

/** Browsers have another kind of push, which the app doesn't use. */
export const RanvikPush = null as RanvikPushModule | null
