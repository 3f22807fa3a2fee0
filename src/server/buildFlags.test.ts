/*
 * Pins that only a boolean false turns chat off and only the exact "store" leaves "auto"; "false",
 * 0 or missing settings keep the defaults.
 */
import { expect, test } from 'vitest'
import { readAppChannel, readChatEnabled } from './buildFlags'

test.each([
  [undefined, true, 'auto'],
  [{}, true, 'auto'],
  [{ chatEnabled: 'false', channel: 'STORE' }, true, 'auto'],
  [{ chatEnabled: 0, channel: 'official' }, true, 'auto'],
  [{ chatEnabled: false, channel: 'store' }, false, 'store'],
])('%j', (extra, chat, channel) => {
  expect(readChatEnabled(extra)).toBe(chat)
  expect(readAppChannel(extra)).toBe(channel)
})
