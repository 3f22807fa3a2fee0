import { buildSettings } from '@/platform/buildSettings'
import { fieldsOf } from './readers'

export type AppChannel = 'store' | 'auto'

/** Group chat is part of a build unless the build says no. */
export const readChatEnabled = (extra: unknown): boolean => fieldsOf(extra).chatEnabled !== false

/** "store": updates always go through the app store. */
export const readAppChannel = (extra: unknown): AppChannel => (fieldsOf(extra).channel === 'store' ? 'store' : 'auto')

export const CHAT_ENABLED = readChatEnabled(buildSettings.extra)
export const APP_CHANNEL = readAppChannel(buildSettings.extra)
