import { Redirect } from 'expo-router'

/** In place of the chat's pages in a build without it. */
export const ChatUnavailable = () => <Redirect href="/(tabs)/messages" />
