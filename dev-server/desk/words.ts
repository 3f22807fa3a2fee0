// The app is Chinese. The desk speaks to whoever builds and judges it as well: each of its texts stands there in both
// languages, in the page as `data-en` beside the Chinese.

export type Words = readonly [chinese: string, english: string]

const CHOICE = 'ranvik-desk-language'

let isEnglish = !(localStorage.getItem(CHOICE) ?? navigator.language).startsWith('zh')

export const inWords = ([chinese, english]: Words): string => (isEnglish ? english : chinese)

/** Only on a change, or the browser lays the page out again each time. */
export function write(element: HTMLElement, words: Words): void {
  const [chinese, english] = words
  if (element.dataset.zh === chinese && element.dataset.en === english) return
  Object.assign(element.dataset, { zh: chinese, en: english })
  element.textContent = inWords(words)
}

/** An element's text, or an attribute of it. */
const PLACES = ['', '-title', '-aria-label']

function translate(): void {
  document.documentElement.lang = isEnglish ? 'en' : 'zh-CN'
  for (const place of PLACES) {
    const attribute = place.slice(1)
    for (const element of document.querySelectorAll(`[data-en${place}]`)) {
      const chinese =
        element.getAttribute(`data-zh${place}`) ??
        ((attribute ? element.getAttribute(attribute) : element.textContent) || '')
      element.setAttribute(`data-zh${place}`, chinese)
      const text = inWords([chinese, element.getAttribute(`data-en${place}`) ?? chinese])
      if (attribute) element.setAttribute(attribute, text)
      else element.textContent = text
    }
  }
}

/** By the browser's language, until somebody presses the key for the other one. */
export function languageKey(key: HTMLElement): void {
  translate()
  key.addEventListener('click', () => {
    isEnglish = !isEnglish
    localStorage.setItem(CHOICE, isEnglish ? 'en' : 'zh')
    translate()
  })
}
