import { type ApiRequest, fetchRecord } from './apiRequest'

/**
 * A call below the server's "/api/v1/mobile", for screens that show the failure as it comes: the server's own
 * words, `fallback`, or that the network is missing.
 */
export const fetchMobile = <T>(
  path: string,
  request: ApiRequest & { fallback: string; read: (json: unknown) => T | null },
): Promise<T> => fetchRecord(`/api/v1/mobile${path}`, request)
