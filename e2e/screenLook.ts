import type { WORDS } from './screens'

// Runs inside the page: what a person sees of the screen that is open, and what is wrong with it.

export interface Look {
  /** The texts above the tab bar, without the figures that run. */
  texts: string
  /** What says that something is still on its way. */
  loading: string[]
  faults: string[]
  /** Texts that end in "…" for want of room. */
  shortened: string[]
  hasTabBar: boolean
  /** The name of the button that leads back. */
  wayBack: string | undefined
}

export function lookAtScreen(words: typeof WORDS): Look {
  const { innerWidth, innerHeight } = window

  const isSeen = (element: Element) =>
    element.checkVisibility({ visibilityProperty: true, opacityProperty: true }) && !element.closest('[inert]')
  // The characters of the icon fonts say nothing to a reader.
  const ICONS = /[\u{e000}-\u{f8ff}\u{f0000}-\u{10ffff}]/gu
  const nameOf = (element: Element) =>
    (element.getAttribute('aria-label') ?? element.textContent ?? '').replace(ICONS, '').trim()

  const faults = new Set<string>()
  const shortened = new Set<string>()
  const texts: string[] = []

  const across = { overflow: 'overflowX', from: 'left', to: 'right', room: 2, screen: innerWidth } as const
  const down = { overflow: 'overflowY', from: 'top', to: 'bottom', room: 3, screen: innerHeight } as const

  /** Whether something hides a part of the box, and nobody can scroll to it: an element around it, or the screen's edge. */
  function hiddenBy(element: Element, box: DOMRect, axis: typeof across | typeof down): 'element' | 'edge' | null {
    const { overflow, from, to, room, screen } = axis
    for (let at: Element | null = element; at; at = at.parentElement) {
      const style = getComputedStyle(at)
      if (style.position === 'fixed') break
      if (/auto|scroll/.test(style[overflow])) return null
      const frame = at.getBoundingClientRect()
      const isCutting = style.overflowX !== 'visible' || style.overflowY !== 'visible'
      if (isCutting && (box[from] < frame[from] - room || box[to] > frame[to] + room)) return 'element'
    }
    return box[from] < -1 || box[to] > screen + 1 ? 'edge' : null
  }

  function cutBy(element: Element, box: DOMRect): string | undefined {
    const atSide = hiddenBy(element, box, across)
    if (atSide) return { element: 'cut off at the side', edge: 'outside the screen' }[atSide]
    const inHeight = hiddenBy(element, box, down)
    return inHeight ? { element: 'cut off in its height', edge: 'out of reach below or above' }[inHeight] : undefined
  }

  const scrolls = (element: Element) => /auto|scroll/.test(getComputedStyle(element).overflowX)
  const inScroller = (element: Element | null): boolean =>
    element !== null && (scrolls(element) || inScroller(element.parentElement))

  function lookAtText(element: Element, node: Node, text: string): void {
    if (!element.closest('[role=tab]')) texts.push(text)
    const range = document.createRange()
    range.selectNodeContents(node)
    const box = range.getBoundingClientRect()
    if (box.width === 0) return
    const style = getComputedStyle(element)
    // Where none of the named ones is there, the browser would take its own, for books.
    const isNamed = /(^|, )(sans-serif|monospace)(,|$)/.test(style.fontFamily)
    if (!isNamed) faults.add(`"${text.slice(0, 40)}" has no typeface in a browser without ${style.fontFamily}`)
    const isShort = style.textOverflow === 'ellipsis' || style.webkitLineClamp !== 'none'
    if (isShort && (element.scrollWidth > element.clientWidth + 1 || element.scrollHeight > element.clientHeight + 4)) {
      shortened.add(text.slice(0, 40))
      return
    }
    const cut = cutBy(element, box)
    if (cut) faults.add(`"${text.slice(0, 40)}" is ${cut}`)
  }

  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const element = node.parentElement
    const text = node.textContent?.replace(ICONS, '').trim()
    const isShown = element && isSeen(element) && !/^(SCRIPT|STYLE|NOSCRIPT|OPTION)$/.test(element.tagName)
    if (text && isShown) lookAtText(element, node, text)
  }

  const all = [...document.querySelectorAll('[role=button],[role=tab],[role=link],button,a')].filter(isSeen)
  for (const one of all) {
    const box = one.getBoundingClientRect()
    // Its texts are looked at above.
    const isOutside = box.width > 0 && (box.left < -8 || box.right > innerWidth + 8)
    if (isOutside && !inScroller(one)) faults.add(`the button "${nameOf(one).slice(0, 40)}" is outside the screen`)
  }
  if (document.documentElement.scrollWidth > innerWidth) faults.add('the page is wider than the screen')

  const broken = texts.find((text) => words.broken.test(text))
  if (broken) faults.add(`it says "${broken}"`)
  const spinners = [...document.querySelectorAll('[role=progressbar]:not([aria-valuenow])')].filter(isSeen)
  return {
    texts: texts.join(' · ').replace(/\d/g, '0'),
    loading: [...spinners.map(() => 'a spinner'), ...texts.filter((text) => words.loading.test(text))],
    faults: [...faults],
    shortened: [...shortened],
    hasTabBar: all.some((one) => one.getAttribute('role') === 'tab' && nameOf(one).startsWith('发现')),
    wayBack: all.map(nameOf).find((name) => words.back.test(name)),
  }
}
