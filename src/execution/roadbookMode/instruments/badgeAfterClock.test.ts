/*
 * Plays a stage from entry to ten minutes without network and checks the badge built from the
 * phone's resulting state. It runs once with the clock unshifted and once with it an hour ahead at
 * first.
 */
import { expect, test } from 'vitest'
import { devServer } from '../../../../test/devServer'
import { freshPhone } from '../../../../test/phone'
import { StagePhone } from '../../../../test/stagePhone'

const server = devServer()
const phone = freshPhone()
const stage = new StagePhone(phone)

test.each([0, 1])(
  'what the crew reads of the upload ten minutes after the network has gone, on a phone that was %i h ahead',
  async (hours) => {
    phone.setClockTo(hours * 3_600_000)
    await stage.enter('user-linyuan')
    await stage.download('event-yadan', 'stage-yadan-1')
    await phone.state.setSourceMode('nmea_direct')
    await stage.check()
    await stage.start()
    await phone.wait(60_000, () => phone.fix())
    server.moods.unreachable()
    phone.hearSatellites()
    await phone.wait(600_000, () => phone.fix())
    // The offline label needs at least 100 queued points and no upload within the last 30 seconds.
    const { describeSyncBadge } = await import('@/execution/roadbookMode/instruments/instrumentTexts')
    const { now } = await import('@/platform/clock')
    expect(describeSyncBadge({ ...phone.state, now: now() })?.label).toMatch(/离线/)
  },
)
