/*
 * Pins how base addresses are chosen, cleaned, classed and shown. The fallback is compared by its
 * constant, while the production and test rows hold only if the build settings name domains that
 * match them.
 */
import { expect, test } from 'vitest'
import {
  DEFAULT_RELEASE_API_BASE_URL,
  displayApiAddress,
  environmentLabel,
  resolveApiEnvironment,
  resolveExploreApiBaseUrl,
  resolveReleaseApiBaseUrl,
} from './serverAddress'

test.each([
  [' https://www.ranvik.example/ ', 'https://www.ranvik.example'],
  ['https://www.ranvik.example//', 'https://www.ranvik.example/'],
  ['http://www.ranvik.example', DEFAULT_RELEASE_API_BASE_URL],
  ['HTTPS://www.ranvik.example', DEFAULT_RELEASE_API_BASE_URL],
  ['  ', DEFAULT_RELEASE_API_BASE_URL],
  [undefined, DEFAULT_RELEASE_API_BASE_URL],
])('a release build given %j talks to %s', (base, expected) => {
  expect(resolveReleaseApiBaseUrl(base)).toBe(expected)
})

// A release passes over a configured http address and keeps the main one. Otherwise port 8000
// becomes 8100 only where nothing follows it, so `:8000/x` stays.
test.each([
  [{ apiBaseUrl: 'https://a.cn', configured: 'http://b.cn', release: true }, 'https://a.cn'],
  [{ apiBaseUrl: 'https://a.cn', configured: 'https://b.cn/', release: true }, 'https://b.cn'],
  [{ apiBaseUrl: 'http://a.cn', configured: 'http://b.cn', release: false }, 'http://b.cn'],
  [{ apiBaseUrl: 'http://10.0.2.2:8000', release: false }, 'http://10.0.2.2:8100'],
  [{ apiBaseUrl: 'http://10.0.2.2:8000/x', release: false }, 'http://10.0.2.2:8000/x'],
  [{ apiBaseUrl: 'http://10.0.2.2:9000', release: false }, 'http://10.0.2.2:9000'],
])('the explore server for %j is %s', (from, expected) => {
  expect(resolveExploreApiBaseUrl(from)).toBe(expected)
})

// Case, port and path don't count. `notranvik.example` lacks the dot before the domain, so it is
// local.
test.each([
  ['https://ranvik.example', 'production', null],
  ['https://WWW.Eu.Ranvik.Example:443/api', 'production', null],
  ['https://www.ranvik-test.example', 'test', '内部测试'],
  ['https://notranvik.example', 'local', '本地开发'],
  ['http://127.0.0.1:8000', 'local', '本地开发'],
] as const)('%s is %s', (url, environment, label) => {
  expect(resolveApiEnvironment(url)).toBe(environment)
  expect(environmentLabel(environment)).toBe(label)
})

test('an address is shown without scheme and closing slashes', () => {
  expect(displayApiAddress('https://www.ranvik.example//')).toBe('www.ranvik.example')
})
