import { TextInput } from 'react-native'

/** Whether the cursor stands in a text field. */
export const isTyping = (): boolean => Boolean(TextInput.State.currentlyFocusedInput())
