import { monotonicNow } from '../monotonicClock'
import * as documents from './files'
import { createJsonFiles } from './jsonFiles'

export type { JsonFile } from './jsonFiles'

/** The JSON files in the app's document folder. */
export const jsonFile = createJsonFiles(documents, monotonicNow)
