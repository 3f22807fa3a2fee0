import { element, expect, kill, openRoute, press, see, setConnected, shownTexts, signIn, start, test } from './app'

test('consent, sign-in, and a roadbook that is read after a kill without network', async () => {
  await start()
  await press('同意')
  await signIn('13800000001')
  await openRoute('/events')
  await press(/雅丹/)
  await see('V1 · 42 个节点')

  await kill()
  setConnected(false)
  await start()
  await openRoute('/events')
  await press(/雅丹/)
  await see('V1 · 42 个节点')
  expect(shownTexts().filter((text) => /不在手机上/.test(text))).toEqual([])
  // Its lines get their looks from a style sheet, without which they would be black shapes.
  await element('the drawing of box 6', ({ type, props }) => {
    return type === 'RNSVGPath' && props.fill === null && props.strokeWidth === '6'
  })
})
