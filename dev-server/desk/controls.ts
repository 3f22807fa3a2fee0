export const byId = <T extends Element = HTMLElement>(id: string): T => document.getElementById(id) as unknown as T

/** A row of options of which one holds; gives the function that shows another one as chosen. */
export function choice<T extends string | number>(
  id: string,
  options: [value: T, label: string][],
  onChoose: (value: T) => void,
): (value: T | null) => void {
  const inputs = options.map(([value, text]) => {
    const label = document.createElement('label')
    const input = document.createElement('input')
    input.type = 'radio'
    input.name = id
    input.value = String(value)
    input.addEventListener('change', () => onChoose(value))
    label.append(input, text)
    byId(id).append(label)
    return { value, input }
  })
  return (chosen) => {
    for (const { value, input } of inputs) input.checked = value === chosen
  }
}

/** Asks the server for something that isn't the app's business. */
export const tell = (method: 'POST' | 'PUT', path: string, body?: object): Promise<Response> =>
  fetch(`/dev/${path}`, {
    method,
    ...(body && { headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) }),
  })

export function copyButton(text: string, shown = text): HTMLButtonElement {
  const button = document.createElement('button')
  button.className = 'copy'
  button.textContent = shown
  button.title = `复制 ${text}`
  button.addEventListener('click', async () => {
    await navigator.clipboard.writeText(text)
    button.classList.add('done')
    button.textContent = '已复制'
    setTimeout(() => {
      button.classList.remove('done')
      button.textContent = shown
    }, 1200)
  })
  return button
}

export function element(tag: string, text: string, className = ''): HTMLElement {
  const made = document.createElement(tag)
  made.textContent = text
  made.className = className
  return made
}
