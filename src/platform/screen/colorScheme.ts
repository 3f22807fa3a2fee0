import { Appearance } from 'react-native'

/** What the phone asks for; null when it doesn't say. */
export function systemColorScheme(): 'light' | 'dark' | null {
  const scheme = Appearance.getColorScheme()
  return scheme === 'light' || scheme === 'dark' ? scheme : null
}

export function onColorSchemeChange(listener: () => void): () => void {
  const subscription = Appearance.addChangeListener(listener)
  return () => subscription.remove()
}
