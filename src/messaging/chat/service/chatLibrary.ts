import type { ChatLibrary } from './chatClient'

/** The library is large, and comes with the first chat. A development build has the local server's own chat instead. */
export const loadChatLibrary: () => Promise<ChatLibrary> =
  process.env.EXPO_PUBLIC_DEVELOPMENT === '1'
    ? async () => (await import('./localChatLibrary')).localChatLibrary
    : async () => (await import('@tencentcloud/chat')).default
