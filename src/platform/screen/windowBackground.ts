import { setBackgroundColorAsync } from 'expo-system-ui'

/** The colour behind the app: seen while it starts, turns or makes room for the keyboard. */
export const setWindowBackground = (color: string): Promise<void> => setBackgroundColorAsync(color)
