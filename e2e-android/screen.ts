import type { TestInstance as HostElement } from 'test-renderer'
import { wait } from './device/run'

// What a person sees of the app's tree: the front, without what lies behind a dialog, on another tab or in the stack.

type Node = HostElement | string

let root: HostElement | null = null

export function showTree(tree: HostElement | null): void {
  root = tree
}

const styleOf = (style: unknown): Record<string, unknown> =>
  Array.isArray(style) ? Object.assign({}, ...style.map(styleOf)) : ((style ?? {}) as Record<string, unknown>)

const isHidden = ({ type, props }: HostElement): boolean =>
  props['aria-hidden'] === true ||
  props.activityState === 0 ||
  (type === 'Modal' && props.visible === false) ||
  styleOf(props.style).display === 'none'

function* elementsIn(node: Node): Generator<HostElement> {
  if (typeof node === 'string' || isHidden(node)) return
  yield node
  for (const child of node.children) yield* elementsIn(child)
}

/** The dialog that lies on top, else everything. */
function front(): HostElement[] {
  if (!root) throw new Error('The app is not running: start it first.')
  const all = [...elementsIn(root)]
  const dialog = all.filter(({ type }) => type === 'Modal').pop()
  return dialog ? [...elementsIn(dialog)] : all
}

/** The characters of the icon fonts say nothing to a reader. */
const ICONS = /[\u{e000}-\u{f8ff}\u{f0000}-\u{10ffff}]/gu

const textOf = (node: Node): string =>
  typeof node === 'string' ? node.replace(ICONS, '') : isHidden(node) ? '' : node.children.map(textOf).join('')

/** The text that names the element, where that stands beside it. */
function labelOf({ props }: HostElement): HostElement | undefined {
  const id = props['aria-labelledby'] ?? [props.accessibilityLabelledBy].flat()[0]
  return id ? front().find((other) => (other.props.id ?? other.props.nativeID) === id) : undefined
}

const nameOf = (element: HostElement): string =>
  String(element.props['aria-label'] ?? element.props.accessibilityLabel ?? textOf(labelOf(element) ?? element)).trim()

/** The shown texts, one for each text element. */
export const shownTexts = (): string[] =>
  front()
    .filter(({ type, parent }) => type === 'Text' && parent?.type !== 'Text')
    .map((element) => textOf(element).trim())
    .filter((text) => text !== '')

const fits = (text: string, wanted: string | RegExp): boolean =>
  typeof wanted === 'string' ? text === wanted : wanted.test(text)

const ROLES = ['button', 'tab', 'radio', 'checkbox', 'switch', 'link', 'menuitem', 'togglebutton']

const isPressable = ({ props }: HostElement) => ROLES.includes(props.role ?? props.accessibilityRole)

const isDisabled = ({ props }: HostElement) =>
  props.accessibilityState?.disabled === true || props['aria-disabled'] === true || props.disabled === true

/** What can be pressed now and is called so. */
export const findPressable = (name: string | RegExp): HostElement | undefined =>
  front().find((element) => isPressable(element) && !isDisabled(element) && fits(nameOf(element), name))

/** An input, by its label or its placeholder. */
export const findInput = (name: string | RegExp): HostElement | undefined =>
  front().find(
    ({ type, props }) =>
      type === 'TextInput' &&
      props.editable !== false &&
      [props['aria-label'], props.accessibilityLabel, props.placeholder].some((text) => text && fits(text, name)),
  )

export const findElement = (is: (element: HostElement) => boolean): HostElement | undefined => front().find(is)

const measured = new WeakSet<HostElement>()

/** A phone tells each view its size once it is laid out. Nothing is laid out here, so each gets the same one. */
function layOut(): void {
  if (!root) return
  for (const element of elementsIn(root)) {
    if (!element.props.onLayout || measured.has(element)) continue
    measured.add(element)
    const layout = { x: 0, y: 0, width: 328, height: 200 }
    element.props.onLayout({ nativeEvent: { layout }, persist() {}, currentTarget: element, target: element })
  }
}

const LOOK_EVERY_MS = 20
/** A minute. Counted in looks, since a machine that is busy with other things takes longer for these as well. */
const LOOKS = 3000

/** Waits until there is an answer. A failure tells what the screen shows instead. */
export async function until<T>(what: string, read: () => T | undefined | null | false): Promise<T> {
  const begin = Date.now()
  for (let looks = 1; ; looks += 1, await wait(LOOK_EVERY_MS)) {
    layOut()
    const answer = read()
    if (answer) return answer
    if (looks < LOOKS) continue
    const names = front()
      .filter(isPressable)
      .map((element) => `[${nameOf(element)}]${isDisabled(element) ? ' off' : ''}`)
    const error = new Error(`${what}: not within ${Math.round((Date.now() - begin) / 1000)} s.

The screen shows:
  ${shownTexts().join('\n  ')}

To press:
  ${names.join('  ')}`)
    Error.captureStackTrace(error, until)
    throw error
  }
}
