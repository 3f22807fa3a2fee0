/*
 * Narrows the chat library's types to what the app calls, so a local library has only that much to
 * provide. The imports are types alone and don't load the library.
 */
import type TencentCloudChat from '@tencentcloud/chat'
import type { ChatSDK } from '@tencentcloud/chat'

/** What the app uses of the chat service's client library. */
export type ChatClient = Pick<
  ChatSDK,
  | 'login'
  | 'logout'
  | 'destroy'
  | 'isReady'
  | 'getLoginUser'
  | 'on'
  | 'off'
  | 'setLogLevel'
  | 'registerPlugin'
  | 'createTextMessage'
  | 'sendMessage'
  | 'resendMessage'
  | 'getMessageList'
  | 'getMessageListHopping'
  | 'getConversationList'
  | 'setMessageRead'
  | 'setMessageRemindType'
>

type Library = typeof TencentCloudChat

/**
 * What create returns is narrowed too.
 */
export interface ChatLibrary extends Pick<Library, 'EVENT' | 'TYPES'> {
  create(options: Parameters<Library['create']>[0]): ChatClient
}
