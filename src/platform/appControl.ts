import { reloadAppAsync } from 'expo'
import { BackHandler } from 'react-native'
import { untilGone, withoutReload } from './withoutReload'

/** Starts the app's interface afresh; sign-in and stored data stay. */
export const reloadApp = (reason: string): Promise<void> =>
  withoutReload(async () => {
    await reloadAppAsync(reason)
    await untilGone()
  })

export const exitApp = (): void => BackHandler.exitApp()
