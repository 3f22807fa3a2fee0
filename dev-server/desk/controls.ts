/*
 * Small helpers from which the desk's page is built: elements, buttons, rows of options, calls to
 * the server and a question with an answer. Labels are either plain strings or pairs of words, and
 * the pairs go through the words module to be shown in the desk's language.
 */
import { inWords, type Words, write } from './words'

/**
 * The cast hides the null of a missing id, so the id has to be in the page.
 */
export const byId = <T extends Element = HTMLElement>(id: string): T => document.getElementById(id) as unknown as T

/** Data stays as it is; words come in the desk's language. */
export function element(tag: string, text: string | Words, className = ''): HTMLElement {
  const made = document.createElement(tag)
  if (typeof text === 'string') made.textContent = text
  else write(made, text)
  made.className = className
  return made
}

export function button(label: string | Words, onPress: () => void, className = 'plain'): HTMLButtonElement {
  const made = element('button', label, className) as HTMLButtonElement
  // Inside a form a button would otherwise submit it.
  made.type = 'button'
  made.addEventListener('click', onPress)
  return made
}

/** A row of options of which one holds; gives the function that shows another one as chosen. */
export function choice<T extends string | number>(
  id: string,
  options: [value: T, label: string | Words][],
  onChoose: (value: T) => void,
): (value: T | null) => void {
  const inputs = options.map(([value, text]) => {
    const label = document.createElement('label')
    const input = document.createElement('input')
    input.type = 'radio'
    // The shared name is what makes the browser keep only one radio chosen.
    input.name = id
    input.value = String(value)
    input.addEventListener('change', () => onChoose(value))
    label.append(input, element('span', text))
    byId(id).append(label)
    return { value, input }
  })
  return (chosen) => {
    // Setting checked in code fires no change event, so showing a choice doesn't call onChoose.
    // Null clears the whole row.
    for (const { value, input } of inputs) input.checked = value === chosen
  }
}

/** Asks the server for something that isn't the app's business. */
export const tell = (method: 'POST' | 'PUT', path: string, body?: object): Promise<Response> =>
  fetch(`/dev/${path}`, {
    method,
    ...(body && { headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) }),
  })

const COPIED_MS = 1200

export function copyButton(text: string, shown: string | Words = text): HTMLButtonElement {
  const copy = async () => {
    // Awaited first, so that "Copied" appears only once the text is on the clipboard.
    await navigator.clipboard.writeText(text)
    made.classList.add('done')
    made.textContent = inWords(['已复制', 'Copied'])
    setTimeout(() => {
      made.classList.remove('done')
      // Pairs are looked up again here, when the label comes back.
      made.textContent = typeof shown === 'string' ? shown : inWords(shown)
    }, COPIED_MS)
  }
  const made = button(shown, () => void copy(), 'copy')
  return made
}

/** Resolves to whether the person at the desk says yes. */
export function ask(question: Words, yes: Words): Promise<boolean> {
  const dialog = byId<HTMLDialogElement>('question')
  write(byId('question-text'), question)
  write(byId('yes'), yes)
  // A dialog keeps its last returnValue. Without this, pressing Escape after an earlier yes would
  // count as yes again.
  dialog.returnValue = ''
  if (!dialog.open) dialog.showModal()
  return new Promise((answer) => {
    // Closing in another way than by yes resolves to false. With once, the listener doesn't stay
    // for later questions.
    dialog.addEventListener('close', () => answer(dialog.returnValue === 'yes'), { once: true })
  })
}
