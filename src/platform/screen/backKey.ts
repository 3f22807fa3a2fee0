import { BackHandler } from 'react-native'

/** Hears the phone's back key before the screen closes; true keeps it open. Gives the end of listening. */
export function onBackKey(listener: () => boolean): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', listener)
  return () => subscription.remove()
}

/** The key that there is here closes nothing behind a page's back. */
export const holdBrowserBack = (_path: string, _ask: (leave: () => void) => void): (() => void) => {
  return () => {}
}
