/** A browser's images can't send a token, so that the bytes are fetched first. */
export async function fetchPicture(url: string, token: string, signal: AbortSignal): Promise<Response> {
  const answer = await fetch(url, { headers: { authorization: `Bearer ${token}` }, signal })
  if (!answer.ok) throw new Error(`${answer.status}: ${url}`)
  return answer
}

const LEAVING_MS = 1000

/** Gives the picture's memory back. An image that has just left the screen may still ask for it, and would complain. */
export function releaseAddress(uri: string | null): void {
  if (uri) setTimeout(() => URL.revokeObjectURL(uri), LEAVING_MS)
}
