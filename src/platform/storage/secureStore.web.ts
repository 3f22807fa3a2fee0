// A browser has no encrypted store. The browser version is for trying the app out, so local storage will do.

const storageKey = (key: string) => `ranvik-secure:${key}`

export const readSecret = async (key: string): Promise<string | null> => localStorage.getItem(storageKey(key))

export async function writeSecret(key: string, value: string): Promise<void> {
  localStorage.setItem(storageKey(key), value)
}

export async function deleteSecret(key: string): Promise<void> {
  localStorage.removeItem(storageKey(key))
}
