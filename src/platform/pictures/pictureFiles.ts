import { readAsStringAsync } from 'expo-file-system/legacy'
import { addressOf, type FilePlace } from '../storage/filePlace'

/** For pictures that are texts themselves. */
export const readPictureText = (place: FilePlace): Promise<string> => readAsStringAsync(addressOf(place))

/** What an image can show a picture of the phone by; null until it is there. */
export const usePictureUri = (place: FilePlace | null): string | null => place && addressOf(place)
