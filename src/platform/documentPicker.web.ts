import type { PickedText } from './documentPicker'

/** Lets the user choose a file and reads it as UTF-8; null when nothing was chosen. */
export function pickTextFile(): Promise<PickedText | null> {
  return new Promise((resolve, reject) => {
    const input = document.createElement('input')
    input.type = 'file'
    input.oncancel = () => resolve(null)
    input.onchange = () => {
      const file = input.files?.[0]
      if (file) file.text().then((content) => resolve({ name: file.name, content }), reject)
      else resolve(null)
    }
    input.click()
  })
}
