import { type ApiRequest, apiRequest, isNetworkRequestError } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'

/** A registration call that failed, with the words to show. */
export class RegistrationError extends Error {
  override name = 'RegistrationError'

  constructor(
    message: string,
    /** 0 when the server wasn't reached. */
    readonly status: number,
    options?: ErrorOptions,
  ) {
    super(message, options)
  }
}

const INCOMPLETE = 422

interface RegistrationRequest extends Pick<ApiRequest, 'method' | 'body' | 'token'> {
  /** The explore activities have an API of their own. */
  api?: 'main' | 'explore'
  fallback: string
}

export async function registrationRequest(path: string, request: RegistrationRequest): Promise<unknown> {
  const { api = 'main', fallback, ...rest } = request
  const base = api === 'main' ? `${appConfig.apiBaseUrl}/api/v1` : `${appConfig.exploreApiBaseUrl}/api/explore/v1`
  const answer = await apiRequest(path, { ...rest, base }).catch((cause: unknown) => {
    throw isNetworkRequestError(cause) ? new RegistrationError('网络不好，请稍后重试。', 0, { cause }) : cause
  })
  if (answer.ok) return answer.json
  const wording = answer.status === INCOMPLETE ? '有必填项没填，请检查。' : fallback
  throw new RegistrationError(answer.detail ?? wording, answer.status)
}
