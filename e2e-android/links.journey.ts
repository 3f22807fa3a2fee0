import { pressBack, see, start, startSignedIn, test } from './app'

test('a link that starts the app opens its page above the tabs', async () => {
  await startSignedIn()
  await start({ link: 'ranvik://appearance' })
  await see('跟随系统')
  await pressBack()
  await see('发现')
})
