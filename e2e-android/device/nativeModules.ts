import { answering } from './run'

// The border between the app and the phone: what an Expo package gets when it asks for its native half.

interface Emitter {
  emit(event: string, ...args: unknown[]): void
  removeAllListeners(event: string): void
  listeners?: Map<string, unknown>
}

interface ExpoGlobal {
  modules: Record<string, object>
  NativeModule: new () => Emitter
  SharedObject: new () => Emitter
}

export const expo = (globalThis as unknown as { expo: ExpoGlobal }).expo

/**
 * Puts a native module into the phone, and gives it for sending events. A package that asks for a module that isn't
 * here fails with "Cannot find native module …", as it would in a build without it.
 */
export function nativeModule(name: string, members: Record<string, unknown>): Emitter {
  const module = new expo.NativeModule()
  for (const [key, value] of Object.entries(members)) {
    // Classes have a capital.
    const isFunction = typeof value === 'function' && /^[a-z]/.test(key)
    Object.assign(module, { [key]: isFunction ? answering(value as never, `${name}.${key}`) : value })
  }
  expo.modules[name] = module
  return module
}

/** Nobody listens to the phone any more. */
export function forgetListeners(): void {
  for (const module of Object.values(expo.modules)) (module as Emitter).listeners?.clear()
}
