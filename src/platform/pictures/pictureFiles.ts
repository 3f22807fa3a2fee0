import { readAsStringAsync } from 'expo-file-system/legacy'
import { addressOf, type FilePlace } from '../storage/filePlace'

/** Reads a picture that is a text itself, such as a drawing. */
export const readPictureText = (place: FilePlace): Promise<string> => readAsStringAsync(addressOf(place))

/** The address by which an image shows a picture of the phone; null until it is there. */
export const usePictureUri = (place: FilePlace | null): string | null => place && addressOf(place)
