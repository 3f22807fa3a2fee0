/*
 * Checks that reloadApp waits for the network before taking its turn: while its fetch never
 * settles, work inside withoutReload still finishes.
 */
import { expect, test, vi } from 'vitest'
import { reloadApp } from './appControl.web'
import { withoutReload } from './withoutReload'

test('a reload that gets no word from the network holds up no renewal of the sign-in', async () => {
  vi.stubGlobal('window', { location: { href: 'http://localhost/' } })
  vi.stubGlobal('fetch', () => new Promise(() => {}))
  void reloadApp('换外观')
  await expect(withoutReload(async () => 'renewed')).resolves.toBe('renewed')
})
