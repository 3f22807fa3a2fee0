const LEAVING_MS = 1000

/** Gives the picture's memory back. An image that has just left the screen may still ask for it, and would complain. */
export function releaseAddress(uri: string | null): void {
  if (uri) setTimeout(() => URL.revokeObjectURL(uri), LEAVING_MS)
}
