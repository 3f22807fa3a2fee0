// @vitest-environment happy-dom
import { render, waitFor } from '@testing-library/react'
import { Suspense } from 'react'
import { expect, test, vi } from 'vitest'
import { Drawing } from './Drawing'

/**
 * Without its style sheet this path has SVG's defaults, a black fill and no stroke.
 */
const LINE = '<path class="way" d="M10 150L120 20"/>'
/**
 * Left open, so that each test adds its content and, except for the broken-off one, the closing
 * tag.
 */
const STYLED = '<svg viewBox="0 0 240 170"><style>.way{fill:none;stroke:#101CFF}</style>'

/**
 * A text with `<style` makes Drawing load its style code first and suspend, so the tests have to
 * wait for the result.
 */
const draw = (xml: string, onError = vi.fn()) => {
  const { container } = render(
    <Suspense>
      <Drawing xml={xml} width={40} height={40} onError={onError} />
    </Suspense>,
  )
  return { container, onError }
}

test.each([
  ['a style sheet', `${STYLED}${LINE}</svg>`],
  [
    'a style sheet in a CDATA section, behind a document type with entities',
    `<?xml version="1.0"?><!DOCTYPE svg PUBLIC "-//W3C" "svg.dtd" [ <!ENTITY ns "http://a.test/"> ]><!-- made by hand -->
    ${STYLED.replace('>.way', '><![CDATA[ .way').replace('</style>', ' ]]></style>')}${LINE}</svg>`,
  ],
])('lines styled by %s are lines, not black shapes', async (_, xml) => {
  const { container, onError } = draw(xml)
  await waitFor(() => expect(container.querySelector('path')).not.toBeNull())
  const { fill, stroke } = (container.querySelector('path') as SVGPathElement).style
  expect([fill, stroke.toLowerCase()]).toEqual(['none', '#101cff'])
  expect(onError).not.toHaveBeenCalled()
})

// Without a viewBox one is made from the size, at 96 pixels to the inch of 25.4 mm: 127 mm are 5
// inches, so 480. A viewBox that is there wins over the size.
test.each([
  ['width="240" height="170"', '0 0 240 170'],
  ["width='127mm' height='25.4mm'", '0 0 480 96'],
  ['width="240" height="170" viewBox="0 0 24 17"', '0 0 24 17'],
])('a drawing with %s is fitted into its frame', async (size, viewBox) => {
  const { container } = draw(`<svg ${size}>${LINE}</svg>`)
  await waitFor(() => expect(container.querySelector('svg')?.getAttribute('viewBox')).toBe(viewBox))
})

const inside = (content: string) => `<svg viewBox="0 0 240 170">${content}</svg>`
/**
 * What counts is where it is used: at `marker-start` the drawing fails, at `marker-end` a later
 * test expects it to be drawn.
 */
const ARROW = '<marker id="tip" orient="auto-start-reverse"><path d="M0 0L9 5L0 9z"/></marker>'

// The last case needs the styles inlined before the tree is checked, as its `marker-start` stands
// only in the sheet.
test.each([
  ['a path with NaN in it', inside(`${LINE}<path d="M10 20L NaN 30"/>`)],
  ['corners that break off', inside(`${LINE}<polygon points="1,2 3,4 5"/>`)],
  ['a width without a meaning', inside(`${LINE}<rect width="auto" height="5"/>`)],
  ['letters at no place', inside(`${LINE}<text x="10 none">2</text>`)],
  ['an arrow that turns round', inside(`${ARROW}<path marker-start="url(#tip)" d="M1 2L3 4"/>`)],
  ['a group that holds itself', inside(`<g id="a">${LINE}<g><use xlink:href="#a"/></g></g>`)],
  ['two groups that hold each other', inside(`<g id="a">${LINE}<use href="#b"/></g><g id="b"><use href="#a"/></g>`)],
  ['a pattern made of itself', inside(`<pattern id="a"><rect style="fill:url(#a)"/></pattern>${LINE}`)],
  ['a mask that masks itself', inside(`<mask id="a"><g mask="url(#a)">${LINE}</g></mask>`)],
  ['an arrow with arrows', inside(`<marker id="a"><path marker-end="url(#a)" d="M1 2L3 4"/></marker>${LINE}`)],
  ['the same in its style sheet', `${STYLED.replace('.way{', '.way{marker-start:url(#tip);')}${ARROW}${LINE}</svg>`],
])('a drawing with %s, over which Android would end the app, counts as failed', async (_, xml) => {
  const { container, onError } = draw(xml)
  await waitFor(() => expect(onError).toHaveBeenCalled())
  // The sound line beside the mistake goes too: a drawing is shown whole or not at all.
  expect(container.querySelector('path')).toBeNull()
})

// Near neighbours of the failing cases. In the third one parts are copied several times, but none
// holds itself: `fill="#c"` inside the group `c` is no reference, as it lacks the `url()`.
test.each([
  ['an arrow at the end of a line', `${ARROW}<path marker-end="url(#tip)" d="M1 2L3 4"/>`],
  [
    'words for what Android has none',
    '<g font-size="medium" style="text-anchor:inherit"><text dx="1,2" inline-size="fit">2</text></g>',
  ],
  [
    'parts that are drawn more than once',
    `<defs><path id="a" d="M1 2L3 4"/></defs><clipPath id="b"><use href="#a"/></clipPath>
    <g id="c" clip-path="url(#b)"><use href="#a"/><use href="#a" fill="#c"/></g><use href="#c"/>`,
  ],
  ['a copy of what is not there', '<clipPath id="a"><use href="#inherit"/></clipPath><g clip-path="url(#a)"/>'],
  ['a place for fingers', '<path pointer-events="all" d="M1 2L3 4"/>'],
  ['corners with two commas', '<polyline points="1,2 , 3,4 "/>'],
  ['an empty path and a bracket too many', '<path d=""/>>'],
  ['measures of what has none', '<g width="auto"><line x1="5%" y1=".5em"/></g>'],
])('a drawing with %s is drawn', async (_, content) => {
  const { container, onError } = draw(`<svg width="auto" viewBox="0 0 240 170">${content}${LINE}</svg>`)
  // LINE comes last, so finding it shows that what stands before it did not stop the drawing. It
  // is known by its class or by the start of its `d`.
  await waitFor(() => expect(container.querySelector('path.way, path[d^="M10 150"]')).not.toBeNull())
  // Values that Android can't take are to be left out, not handed on; `&gt;` is how the surplus
  // bracket would show up as text.
  expect(container.innerHTML).not.toMatch(/auto-start-reverse|medium|inherit|fit|pointer-events|&gt;/)
  expect(onError).not.toHaveBeenCalled()
})

// The login page and the empty drawing are well-formed, so being readable is not enough to count
// as a drawing.
test.each([
  ['broken off on its way', `${STYLED}${LINE}`],
  ['a login page', '<html><body><a href="/">Wi-Fi</a></body></html>'],
  ['empty', '<svg viewBox="0 0 240 170"></svg>'],
  ['wrongly nested', `<svg viewBox="0 0 240 170"><g>${LINE}</a></svg>`],
])('a text that is %s counts as failed', async (_, xml) => {
  const { onError } = draw(xml)
  await waitFor(() => expect(onError).toHaveBeenCalled())
})
