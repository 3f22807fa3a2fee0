// @vitest-environment happy-dom
import { render, waitFor } from '@testing-library/react'
import { Suspense } from 'react'
import { expect, test, vi } from 'vitest'
import { Drawing } from './Drawing'

const LINE = '<path class="way" d="M10 150L120 20"/>'
const STYLED = '<svg viewBox="0 0 240 170"><style>.way{fill:none;stroke:#101CFF}</style>'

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

test.each([
  ['width="240" height="170"', '0 0 240 170'],
  ["width='127mm' height='25.4mm'", '0 0 480 96'],
  ['width="240" height="170" viewBox="0 0 24 17"', '0 0 24 17'],
])('a drawing with %s is fitted into its frame', async (size, viewBox) => {
  const { container } = draw(`<svg ${size}>${LINE}</svg>`)
  await waitFor(() => expect(container.querySelector('svg')?.getAttribute('viewBox')).toBe(viewBox))
})

test.each([
  ['broken off on its way', `${STYLED}${LINE}`],
  ['a login page', '<html><body><a href="/">Wi-Fi</a></body></html>'],
  ['empty', '<svg viewBox="0 0 240 170"></svg>'],
  ['wrongly nested', `<svg viewBox="0 0 240 170"><g>${LINE}</a></svg>`],
])('a text that is %s counts as failed', async (_, xml) => {
  const { onError } = draw(xml)
  await waitFor(() => expect(onError).toHaveBeenCalled())
})
