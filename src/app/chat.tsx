import { useLocalSearchParams } from 'expo-router'
import { ChatScreen } from '@/messaging/chat/ChatScreen'

export default function ChatRoute() {
  return <ChatScreen {...useLocalSearchParams<'/chat'>()} />
}
