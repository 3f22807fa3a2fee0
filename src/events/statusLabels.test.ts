/*
 * Checks that codes named like inherited object members are treated as unknown; a plain
 * `table[code]` would find a function or the prototype there and skip the fallback.
 */
import { expect, test } from 'vitest'
import * as labels from './statusLabels'

const { formatEventStatus, formatMemberRole, formatMemberStatus, formatPublicEventType, getEventStatusTone } = labels

test.each(['constructor', 'toString', '__proto__'])(
  'the code %s, which every object knows, is an unknown one',
  (code) => {
    expect([formatEventStatus, formatMemberStatus].map((format) => format(code))).toEqual([code, code])
    for (const format of [formatMemberRole, formatPublicEventType, getEventStatusTone, labels.participantStageStatus]) {
      expect(format(code)).toEqual(format('unheard of'))
    }
  },
)
