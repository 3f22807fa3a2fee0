/** A browser has no such key; its own back button changes the address. */
export const onBackKey = (_listener: () => boolean): (() => void) => {
  return () => {}
}
