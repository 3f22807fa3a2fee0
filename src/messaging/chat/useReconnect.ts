import type { SignedInUser } from '@/session/authSession'
import { useTask } from '@/ui/useTask'
import { useChatStore } from './chatStore'

/** The key that takes the chat back from the user's other phone. */
export function useReconnect(user: SignedInUser) {
  const { busy, error, run } = useTask('消息服务暂时连不上。')
  return { busy, error, reconnect: () => void run(() => useChatStore.getState().takeBack(user)) }
}
