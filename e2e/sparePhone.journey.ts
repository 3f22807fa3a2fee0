/*
 * Takes two phones signed in to one account through the same stage, one of them cut off from the
 * API, and checks that only the phone in use gets the result. The server's list of tracks is the
 * measure: first one finished run of the stage, then a second, finished one that belongs to no
 * stage.
 */
import type { FrameLocator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { beginSignedIn, hold, newDesk, press, pressOnDesk, server } from './app'
import { openDesk } from './drive'
import { startInGoodTime } from './startTimes'

const STAGE = 'stage-yadan-1'

interface Driver {
  page: Page
  app: FrameLocator
}

/** The phone at the start line, on the page before the start. */
async function atTheStart(): Promise<Driver> {
  const context = await newDesk()
  const { page, app } = await openDesk(context, [])
  await page.evaluate('ranvikDesk.restart(), ranvikDesk.place(10)')
  await beginSignedIn(app)
  await page.evaluate("ranvikDesk.openApp('/stage-tasks?tab=stages')")
  await app
    .getByRole('button', { name: /^开始赛事/ })
    .first()
    .click()
  await press(app, '直接开始')
  return { page, app }
}

async function start({ app }: Driver): Promise<void> {
  await press(app, '开始检查')
  await press(app, '好的，去授权')
  await press(app, '立即发车')
  await app.getByLabel('大里程').waitFor()
}

async function askToEnd({ app }: Driver): Promise<void> {
  await app.getByRole('button', { name: /^更多/ }).click()
  await app.getByText('提前结束本赛段…').click()
}

test('a phone that was only taken along ends without a result of its own', async () => {
  startInGoodTime(STAGE)
  const [spare, used] = [await atTheStart(), await atTheStart()]
  // The pages themselves still come: a phone has them.
  await spare.page.context().route('**/api/**', (request) => request.abort())
  // Its API requests fail already, so the server learns of the other phone's run alone.
  await start(spare)
  await start(used)
  await askToEnd(used)
  await pressOnDesk(used.app.getByText('其他'))
  await hold(used.app.getByRole('button', { name: /按住 3 秒/ }), used.app.getByText('正在结束本赛段…'))
  const runs = () => server.state.tracks.list().map(({ stageId, finished }) => [stageId, finished])
  await expect.poll(runs).toEqual([[STAGE, true]])

  await spare.page.context().unrouteAll()
  const question = spare.app.getByRole('dialog', { name: '另一台设备已跑完这个赛段' })
  const goOn = spare.app.getByRole('button', { name: '取消，继续跑' })
  // The phone may not know yet of the other's result when it is asked to end. Then the usual sheet
  // comes, which is cancelled, and the next round asks again. The sheet has to be gone first, or
  // its old button would answer for the new one.
  await expect
    .poll(async () => {
      await askToEnd(spare)
      await question.or(goOn).first().waitFor()
      if (await question.isVisible()) return true
      await pressOnDesk(goOn)
      await goOn.waitFor({ state: 'detached' })
      return false
    })
    .toBe(true)
  await press(spare.app, '这台不算')
  await spare.app.getByText(/跑完 · 用时/).waitFor()
  await expect.poll(runs).toEqual([
    [STAGE, true],
    [null, true],
  ])
})
