/*
 * Renders three drawings that can't be drawn as given, and checks that each calls onError while
 * the text beside it stays on the page.
 */
import { jest } from '@jest/globals'
import { expect, test, until } from './app'

const LINE = '<path d="M10 150L120 20" stroke-width="2"/>'

test.each([
  ['with a transform of the whole', `<svg viewBox="0 0 240 170" transform="matrix(1 0 0 1 0 0)">${LINE}</svg>`],
  ['with half a frame', `<svg viewBox="7">${LINE}</svg>`],
  ['with a mistake in a path', `<svg viewBox="0 0 240 170">${LINE}<path d="M1 2L NaN 3"/></svg>`],
])('a drawing %s is left to what stands in for it, and the page goes on', async (_, xml) => {
  jest.spyOn(console, 'error').mockImplementation(() => {})
  const { createElement, Fragment } = require('react')
  const { Text } = require('react-native')
  const { render } = require('@testing-library/react-native/pure')
  const { Drawing } = require('../src/platform/pictures/Drawing')
  const onError = jest.fn()
  const drawing = createElement(Drawing, { xml, width: 40, height: 40, onError })
  const { getByText } = await render(createElement(Fragment, null, createElement(Text, null, '节点 6'), drawing))
  // The failure may come after render has returned, so the text is looked up only once onError was
  // called.
  await until('the drawing to give up', () => onError.mock.calls.length > 0)
  expect(getByText('节点 6')).toBeTruthy()
})
