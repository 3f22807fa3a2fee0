import { setStringAsync } from 'expo-clipboard'

/** Rejects when the clipboard isn't to be had. */
export async function copyText(text: string): Promise<void> {
  if (!(await setStringAsync(text))) throw new Error('The clipboard refused the text.')
}
