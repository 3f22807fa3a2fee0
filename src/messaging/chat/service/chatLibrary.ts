import type { ChatLibrary } from './chatClient'

/** It is large, and only chats need it. A development build talks to the local server's own chat instead. */
export const loadChatLibrary: () => Promise<ChatLibrary> =
  process.env.EXPO_PUBLIC_DEVELOPMENT === '1'
    ? async () => (await import('./localChatLibrary')).localChatLibrary
    : async () => (await import('@tencentcloud/chat')).default
