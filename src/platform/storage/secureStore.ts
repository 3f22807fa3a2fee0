/*
 * Reads, writes and deletes small encrypted values by key; each call's promise goes through one
 * wrapper, so a failure arrives in words fit for a screen.
 */
import * as SecureStore from 'expo-secure-store'
import { inPlainWords } from './secureStoreFailure'

// Small secrets and markers, kept encrypted by the phone.

export const readSecret = (key: string): Promise<string | null> => inPlainWords(SecureStore.getItemAsync(key))
export const writeSecret = (key: string, value: string): Promise<void> =>
  inPlainWords(SecureStore.setItemAsync(key, value))
export const deleteSecret = (key: string): Promise<void> => inPlainWords(SecureStore.deleteItemAsync(key))
