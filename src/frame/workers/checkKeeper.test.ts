/*
 * Drives a simulated phone against a dev server to see what becomes of a checked stage when its
 * organiser changes something. The first test compares the count of received points before and
 * after the change, then reopens the stage and expects recording to resume. The second looks at
 * the selection and the execution state once a cancelled event has left the list. Phone, stage and
 * server are shared by the whole file, and `keepCheck` runs from the download until its test ends.
 */
import { expect, onTestFinished, test } from 'vitest'
import type { StageChange } from '../../../dev-server/events/catalogue'
import { devServer } from '../../../test/devServer'
import { freshPhone } from '../../../test/phone'
import { StagePhone } from '../../../test/stagePhone'

const phone = freshPhone()
const stage = new StagePhone(phone)
const [EVENT, STAGE] = ['event-yadan', 'stage-yadan-1']

/** The organiser decides, and a minute later the phone has heard of it, whatever page is open. */
async function decide(change: StageChange, status = 'published'): Promise<void> {
  const { events } = devServer().state
  events.changeStage(STAGE, change)
  // A row without `event` leaves the status at 'published', so that only the stage's own change is
  // at work there.
  Object.assign(events.get(EVENT) ?? {}, { status })
  await stage.drive(70)
}

test.each<{ what: string; change?: StageChange; event?: string; goesOn: boolean }>([
  { what: 'the stage is cancelled', change: { status: 'cancelled' }, goesOn: false },
  { what: 'the stage is withdrawn', change: { isWithdrawn: true }, goesOn: false },
  { what: 'the event is cancelled', event: 'cancelled', goesOn: false },
  { what: 'the stage is finished', change: { status: 'finished' }, goesOn: true },
  { what: 'its gate is shut', change: { shutFor: '沙尘暴，暂停发车。' }, goesOn: true },
])('after a check $what; is the way from there recorded? $goesOn', async ({ change = {}, event, goesOn }) => {
  await stage.enter('user-linyuan')
  await stage.untilDone(stage.workbench.getState().loadEvents(stage.accessToken))
  await stage.download(EVENT, STAGE)
  onTestFinished((await import('./CheckKeeper')).keepCheck())
  await stage.check()
  await stage.drive(20)

  await decide(change, event)
  // Counted after `decide`, since points may still come in while the phone has not yet heard of
  // the change. From here on the count must stand still or grow by one for each unit driven: 30
  // more, or 0.
  const recorded = phone.state.pointsReceived
  expect(recorded).toBeGreaterThanOrEqual(20)
  await stage.drive(30)
  expect(phone.state.pointsReceived - recorded).toBe(goesOn ? 30 : 0)
  expect(stage.run.execution.status).toBe('ready')
  // What was recorded until then has arrived.
  if (!goesOn) expect(devServer().state.tracks.get(phone.state.trackId)?.points).toHaveLength(recorded)

  // The start page is open when the stage comes back.
  await decide({ status: 'published', isWithdrawn: false, shutFor: null })
  await stage.untilDone(stage.workbench.getState().loadEvents(stage.accessToken))
  await stage.untilDone(stage.workbench.getState().loadStageTasks(stage.accessToken, EVENT))
  await stage.untilDone(stage.app.collectUntilStart())
  const before = phone.state.pointsReceived
  await stage.drive(10)
  expect(phone.state.pointsReceived - before).toBe(10)
})

test.each([true, false])('an event is cancelled, then listed no more; its stage was checked: %s', async (isChecked) => {
  await stage.enter('user-linyuan')
  const load = () => stage.untilDone(stage.workbench.getState().loadEvents(stage.accessToken))
  await load()
  await stage.download(EVENT, STAGE)
  onTestFinished((await import('./CheckKeeper')).keepCheck())
  if (isChecked) await stage.check()
  await decide({}, 'cancelled')
  // The event now drops out of this user's list as well, so the next load has to cope with a
  // selection that is no longer in it.
  Object.assign(devServer().state.events.get(EVENT) ?? {}, { isForAll: false })
  await load()

  // The start page binds what is selected.
  stage.app.bindSelectedStage()
  const { selectedEventId, selectedStageId } = stage.workbench.getState()
  const { status, context } = stage.run.execution
  const seen = [selectedEventId, selectedStageId, status, context?.eventId]
  // A check holds event and stage in place although the list lacks them. Without one the selection
  // moves to another event, with no stage and no execution context.
  expect(seen).toEqual(isChecked ? [EVENT, STAGE, 'ready', EVENT] : ['event-qilian', null, 'not_downloaded', undefined])
})
