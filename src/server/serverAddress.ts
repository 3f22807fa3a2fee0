import { buildSettings } from '@/platform/buildSettings'
import { textOrNull } from './readers'

// Which servers a build talks to, and how their addresses are told apart and shown.

const setting = (key: string): string => textOrNull(buildSettings.extra?.[key]) ?? ''

/** Where a release build turns when its own base isn't https. */
export const DEFAULT_RELEASE_API_BASE_URL = setting('releaseFallbackBaseUrl')

const PRODUCTION_DOMAIN = setting('productionDomain')
const TEST_DOMAIN = setting('testDomain')

export type ApiEnvironment = 'production' | 'test' | 'local'

/** @public */
export const API_ENVIRONMENT_LABELS = { test: '内部测试', local: '本地开发' } as const

/** Trims the address and takes one trailing slash away; null when nothing is left. */
export const normalizeBaseUrl = (url: unknown): string | null =>
  typeof url === 'string' ? url.trim().replace(/\/$/, '') || null : null

export function resolveReleaseApiBaseUrl(url: unknown): string {
  const base = normalizeBaseUrl(url)
  return base?.startsWith('https://') ? base : DEFAULT_RELEASE_API_BASE_URL
}

export function resolveExploreApiBaseUrl(from: { apiBaseUrl: string; configured?: unknown; release: boolean }): string {
  const configured = normalizeBaseUrl(from.configured)
  if (configured && (!from.release || configured.startsWith('https://'))) return configured
  if (from.release) return from.apiBaseUrl
  // In development the explore server runs beside the main one.
  return from.apiBaseUrl.replace(/^(https?:\/\/[^/]*):8000$/, '$1:8100')
}

const withoutScheme = (url: string) => url.replace(/^[a-z]+:\/\//i, '')

/** @public */
export const resolveApiHost = (url: string): string =>
  (withoutScheme(url).split('/')[0]?.split(':')[0] ?? '').toLowerCase()

export function resolveApiEnvironment(url: string): ApiEnvironment {
  const host = resolveApiHost(url)
  const within = (domain: string) => domain !== '' && (host === domain || host.endsWith(`.${domain}`))
  if (within(PRODUCTION_DOMAIN)) return 'production'
  return within(TEST_DOMAIN) ? 'test' : 'local'
}

export const environmentLabel = (environment: ApiEnvironment): string | null =>
  environment === 'production' ? null : API_ENVIRONMENT_LABELS[environment]

export const displayApiAddress = (url: string): string => withoutScheme(url).replace(/\/+$/, '')
