import { cacheDirectory, documentDirectory } from 'expo-file-system/legacy'

/**
 * Where a file is: its path below the app's document folder, which stays the same for good, or the address that the
 * camera, a picker or `cachePlace` gave.
 */
export type FilePlace = string

export const addressOf = (place: FilePlace): string =>
  /^[a-z]+:\/\//.test(place) ? place : `${documentDirectory}${place}`

/** For a file that is made anew when it is gone: the system clears these when the phone is full. */
export const cachePlace = (name: string): FilePlace => `${cacheDirectory}${name.replace(/[%#?]/g, '_')}`
