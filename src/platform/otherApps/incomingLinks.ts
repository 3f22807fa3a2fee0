import { Linking } from 'react-native'

/** Calls the listener with the link that started the app, and with each that comes while it runs. */
export function onIncomingLink(listener: (url: string) => void): () => void {
  let isOver = false
  Linking.getInitialURL().then(
    (url) => {
      if (url && !isOver) listener(url)
    },
    () => {},
  )
  const subscription = Linking.addEventListener('url', ({ url }) => listener(url))
  return () => {
    isOver = true
    subscription.remove()
  }
}
