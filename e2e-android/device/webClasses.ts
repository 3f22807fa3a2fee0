const PARTS = {
  FormData: 'Network/FormData',
  Headers: 'Network/fetch',
  Request: 'Network/fetch',
  Response: 'Network/fetch',
  Blob: 'Blob/Blob',
  File: 'Blob/File',
}

/** Forms, headers and the like are React Native's own on a phone, and take other things than Node's. */
export function installWebClasses(): void {
  for (const [name, path] of Object.entries(PARTS)) {
    const part = require(`react-native/Libraries/${path}`)
    Object.defineProperty(globalThis, name, { value: part[name] ?? part.default, configurable: true, writable: true })
  }
}
