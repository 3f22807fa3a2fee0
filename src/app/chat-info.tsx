import { useLocalSearchParams } from 'expo-router'
import { ChatInfoScreen } from '@/messaging/chat/info/ChatInfoScreen'

export default function ChatInfoRoute() {
  return <ChatInfoScreen {...useLocalSearchParams<'/chat-info'>()} />
}
