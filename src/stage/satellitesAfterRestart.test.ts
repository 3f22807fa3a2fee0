/*
 * Checks that the stage clock comes out right after a power loss on a phone whose own clock is an
 * hour slow. The test first keeps tasks with a known offset, then cuts the power and launches
 * again with the server unreachable, so the server can't tell the time a second time. The cases
 * differ only in whether the satellites are heard before, during or after the restore of the
 * user's data.
 */
import { expect, test } from 'vitest'
import { devServer } from '../../test/devServer'
import { freshPhone } from '../../test/phone'
import { StagePhone } from '../../test/stagePhone'

const phone = freshPhone()
const stage = new StagePhone(phone)
const [LIN, EVENT, STAGE] = ['user-linyuan', 'event-yadan', 'stage-yadan-1']
const HOUR_MS = 3_600_000

/** As if the server had told its time. */
function learnServerTime(clockOffsetMs: number): void {
  const tasks = stage.workbench.getState().stageTasksByEvent[EVENT] ?? []
  stage.workbench.setState({ stageTasksByEvent: { [EVENT]: tasks.map((task) => ({ ...task, clockOffsetMs })) } })
  stage.workbench.getState().selectStage(STAGE)
}

test.each(['before', 'while', 'after'])(
  'on a phone that is an hour behind, without network, a stage starts at its time when satellites are heard %s the roadbooks are read',
  async (when) => {
    phone.setClock(-HOUR_MS)
    await phone.restart()
    await stage.enter(LIN)
    await stage.download(EVENT, STAGE)
    await stage.untilDone(stage.workbench.getState().loadStageTasks(stage.accessToken, EVENT))
    learnServerTime(HOUR_MS)
    await phone.wait(60_000)
    await phone.losePower()
    devServer().moods.unreachable()
    await phone.launch()
    await stage.load()
    phone.signIn(LIN)
    if (when === 'before') phone.hearSatellites()
    const restored = stage.app.restoreUserData(LIN)
    await phone.settle()
    // The restore must still be under way here, or 'while' would test the same as 'after'.
    expect(stage.workbench.getState().cacheHydrated).toBe(false)
    if (when === 'while') phone.hearSatellites()
    await stage.untilDone(restored)
    if (when === 'after') phone.hearSatellites()
    const { stageNow } = await import('@/events/serverClock')
    const [task] = stage.workbench.getState().stageTasksByEvent[EVENT] ?? []
    // A missing task makes the sum NaN, so a lost cache fails here.
    expect(stageNow() + (task?.clockOffsetMs ?? Number.NaN)).toBe(phone.rightNow)
  },
)
