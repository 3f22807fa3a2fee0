import { reloadAppAsync } from 'expo'
import { BackHandler } from 'react-native'
import { reloadInTurn } from './withoutReload'

/** Starts the app's interface afresh; sign-in and stored data stay. */
export const reloadApp = (reason: string): Promise<void> => reloadInTurn(() => reloadAppAsync(reason))

export const exitApp = (): void => BackHandler.exitApp()
