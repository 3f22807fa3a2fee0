/*
 * Opens the chat info screen with the page's parameters as its props.
 */
import { ChatInfoScreen } from '@/messaging/chat/info/ChatInfoScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function ChatInfoRoute() {
  return <ChatInfoScreen {...usePageParams<'/chat-info'>()} />
}
