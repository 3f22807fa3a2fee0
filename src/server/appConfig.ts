import { buildSettings, pageOrigin } from '@/platform/buildSettings'
import {
  normalizeBaseUrl,
  resolveApiEnvironment,
  resolveExploreApiBaseUrl,
  resolveReleaseApiBaseUrl,
} from './serverAddress'

const release = process.env.EXPO_PUBLIC_DEVELOPMENT !== '1'

/** Where a development build finds the local server when its settings and its page don't tell. */
const LOCAL_SERVER = 'http://127.0.0.1:8000'

/** Paths that begin with a slash follow. */
const asBase = (url: string): string => url.replace(/\/+$/, '')

const configuredBase = buildSettings.extra?.apiBaseUrl
const apiBaseUrl = asBase(
  release ? resolveReleaseApiBaseUrl(configuredBase) : (normalizeBaseUrl(configuredBase) ?? pageOrigin ?? LOCAL_SERVER),
)

/** Everything that requests and the point uploader need to know. Fixed when the app starts. */
export const appConfig = {
  apiBaseUrl,
  exploreApiBaseUrl: asBase(
    resolveExploreApiBaseUrl({
      apiBaseUrl,
      // The local server of a development build answers for both.
      configured: buildSettings.extra?.exploreApiBaseUrl ?? (release ? undefined : apiBaseUrl),
      release,
    }),
  ),
  apiEnvironment: resolveApiEnvironment(apiBaseUrl),
  ingestPathTemplate: '/api/v1/tracks/{track_id}/points',
  authLoginPath: '/api/v1/auth/login',
  authRefreshPath: '/api/v1/auth/refresh',
  authMePath: '/api/v1/users/me',
  authSmsSendCodePath: '/api/v1/auth/sms/send-code',
  authSmsLoginPath: '/api/v1/auth/sms/login',
  /** Stands in until the installation's own id is loaded; never a real device id. */
  deviceId: 'ranvik-production-android',
  flushIntervalMs: 5000,
  maxBatchPoints: 200,
  uploadTimeoutMs: 15_000,
  queuePersistIntervalMs: 2000,
  recentPointWindow: 30,
} as const

/** The base of the operator's web pages: over https in a release, the local server's own in development. */
export const publicPageBase = apiBaseUrl

/** Pictures come with a full address, or with a path on the server that names them. */
export const absoluteUrl = (address: string): string =>
  address === '' || /^[a-z]+:/i.test(address) ? address : `${apiBaseUrl}${address.startsWith('/') ? '' : '/'}${address}`

const originOf = (url: string): string | null => {
  try {
    return new URL(url).origin
  } catch {
    return null
  }
}

const ownOrigins = [appConfig.apiBaseUrl, appConfig.exploreApiBaseUrl].map(originOf)

/** Whether an address that came from outside leads to the app's own servers. No other may get the user's token. */
export const isOwnServer = (url: string): boolean => {
  const origin = originOf(url)
  return origin !== null && ownOrigins.includes(origin)
}
