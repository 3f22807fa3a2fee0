import { beforeEach, expect, test } from 'vitest'
import { devServer } from '../../test/devServer'
import { freshPhone } from '../../test/phone'
import { StagePhone } from '../../test/stagePhone'

const server = devServer()
const phone = freshPhone()
const stage = new StagePhone(phone)
const LIN = 'user-linyuan'
const EVENT = 'event-yadan'

beforeEach(() => stage.enter(LIN))

async function batteryDies(): Promise<void> {
  await phone.losePower()
  await phone.launch()
  await stage.enter(LIN)
}

test.each([31, 45, 60, 80])('a start is there when the battery dies %i s later', async (seconds) => {
  await stage.download(EVENT, 'stage-yadan-1')
  await stage.check()
  await phone.wait(300_000)
  const trackId = await stage.start()
  await stage.drive(seconds)
  await batteryDies()
  expect(stage.run.execution).toMatchObject({ status: 'running', context: { trackId } })
})

test.each([31, 45, 60, 80])('a finish is there when the battery dies %i s later', async (seconds) => {
  await stage.download(EVENT, 'stage-yadan-1')
  await stage.check()
  await phone.wait(300_000)
  await stage.start()
  await stage.drive(300)
  await stage.finish()
  await phone.wait(seconds * 1000)
  await batteryDies()
  expect(['completed', 'sync_failed']).toContain(stage.run.execution.status)
})

test('second stage', async () => {
  await stage.download(EVENT, 'stage-yadan-1')
  await stage.download(EVENT, 'stage-yadan-2')
  const { selectStage } = stage.workbench.getState()
  selectStage('stage-yadan-1')
  await stage.check()
  await stage.start()
  await stage.drive(100)
  stage.pass(2)
  await stage.drive(100)
  await stage.finish()
  await phone.wait(300_000)
  selectStage('stage-yadan-2')
  await stage.check()
  const second = await stage.start()
  await stage.drive(60)
  await stage.drive(30)
  stage.pass(3)
  await stage.drive(30)
  await batteryDies()
  console.log(stage.run.execution.context?.trackId, second, JSON.stringify(stage.run.nodePassQueue))
  expect(stage.run.nodePassQueue.trackId).toBe(second)
  expect(stage.run.execution.context?.trackId).toBe(second)
})
