import { type ApiRequest, fetchRecord, isNetworkRequestError } from './apiRequest'

/**
 * A call below the server's "/api/v1/mobile", for screens that show the failure as it comes: the server's own
 * words, `fallback`, or that the network is missing.
 */
export async function fetchMobile<T>(
  path: string,
  request: ApiRequest & { fallback: string; read: (json: unknown) => T | null },
): Promise<T> {
  try {
    return await fetchRecord(`/api/v1/mobile${path}`, request)
  } catch (error) {
    throw isNetworkRequestError(error) ? new Error('网络不通，联网后再试。') : error
  }
}
