/*
 * Passes the parameters of the chat page to its screen.
 */
import { ChatScreen } from '@/messaging/chat/ChatScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function ChatRoute() {
  return <ChatScreen {...usePageParams<'/chat'>()} />
}
