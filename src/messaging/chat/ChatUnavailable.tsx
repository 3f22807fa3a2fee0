import { ToTab } from '@/ui/screen/ToTab'

/** In place of the chat's pages in a build without it. */
export const ChatUnavailable = () => <ToTab name="messages" />
