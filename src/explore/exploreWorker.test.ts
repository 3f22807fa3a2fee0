/*
 * Checks that the end of a trip, recorded while the server cannot be reached, outlives a restart
 * and is sent once the user's work begins again.
 */
import { expect, test } from 'vitest'
import { devServer } from '../../test/devServer'
import { ExplorePhone, journeysOf } from '../../test/explorePhone'
import { freshPhone } from '../../test/phone'

const server = devServer()
const phone = freshPhone()
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'

test('what a trip still has to send goes as soon as the trips have been read after a start of the app', async () => {
  await explore.enter(LIN)
  explore.state.start(await explore.prepare())
  await explore.drive(12)
  // From here on the finish cannot get through, so it has to wait on the phone.
  server.moods.unreachable()
  void explore.state.finish({ early: false, reason: null })
  await phone.settle()
  await phone.restart()
  server.moods.calm()
  phone.signIn(LIN)
  // Loaded only after the restart, unlike the imports at the top.
  const { workFor } = await import('./exploreWorker')
  workFor(LIN)
  await phone.settle()
  expect(journeysOf(LIN)).toMatchObject([{ finish: { early: false } }])
})
