/*
 * Checks which settings the app config and the bundler config take from environment variables.
 * Vitest's stubbed variables take the place of a shell, and the module registry is emptied between
 * loads, because an imported config is evaluated once and then served from the cache. Most tests
 * import a config into this process. The one for the connected phone starts the Android script as
 * a process of its own and reads what a fake adb wrote down.
 */
import { spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { root, TEST_RELEASE, withoutDeployment } from './setup.mjs'

/** The build's settings, made anew from the environment. */
async function build(environment: Record<string, string>) {
  // The variables have to be set before the import, since the config reads them while it loads. A
  // config that throws makes the import reject, which the refusal tests wait for.
  for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value)
  return (await import('../app.config')).default
}

beforeEach(() => {
  vi.resetModules()
  vi.unstubAllEnvs()
  // Stubbing with undefined removes a variable. It comes after the unstubbing, which would
  // otherwise bring back a value from the shell that runs the tests.
  for (const name of Object.keys(TEST_RELEASE)) vi.stubEnv(name, undefined)
})

test('a release takes its server and operator from the environment', async () => {
  const { extra } = await build(TEST_RELEASE)
  expect(extra).toMatchObject({ apiBaseUrl: 'https://www.ranvik.example', operator: { phone: '400-000-0000' } })
})

test.each([
  ['no settings', {}, /RANVIK_API_BASE_URL.*RANVIK_TEST_DOMAIN.*RANVIK_OPERATOR: "company"/s],
  ['a server without https', { ...TEST_RELEASE, RANVIK_API_BASE_URL: 'http://10.0.0.1' }, /RANVIK_API_BASE_URL/],
  [
    'half an operator',
    { ...TEST_RELEASE, RANVIK_OPERATOR: '{"company":"A"}' },
    /lacks settings:\n {2}RANVIK_OPERATOR: "address"/,
  ],
  ['a broken operator', { ...TEST_RELEASE, RANVIK_OPERATOR: '{' }, /RANVIK_OPERATOR is not JSON/],
])('a release with %s is refused', async (_, environment, fault) => {
  await expect(build(environment)).rejects.toThrow(fault)
})

test('a development build needs none', async () => {
  await expect(build({ EXPO_PUBLIC_DEVELOPMENT: '1' })).resolves.toMatchObject({ name: 'Ranvik' })
})

test('an app that is tried out in the shell of a release knows nothing of its server', async () => {
  for (const [name, value] of Object.entries(TEST_RELEASE)) vi.stubEnv(name, value)
  // The copy lacks the RANVIK_ names but still carries EXPO_PUBLIC_DEVELOPMENT as '0', so the
  // build below has to override it with '1'.
  const environment = withoutDeployment()
  vi.unstubAllEnvs()
  const { extra } = await build({ ...environment, EXPO_PUBLIC_DEVELOPMENT: '1' })
  expect(extra).not.toHaveProperty('operator')
  expect(extra?.apiBaseUrl).toBeUndefined()
})

test('an app for the connected phone is built without them as well', () => {
  const sdk = mkdtempSync(join(tmpdir(), 'ranvik-sdk-'))
  const tools = join(sdk, 'platform-tools')
  mkdirSync(tools)
  // It notes what it is given, and finds no phone.
  writeFileSync(join(tools, 'adb'), '#!/bin/sh\nenv >"$ANDROID_HOME/given"\nexit 1\n', { mode: 0o755 })
  const env = { ...process.env, ...TEST_RELEASE, ANDROID_HOME: sdk }
  spawnSync('node', [join(root, 'scripts/android.mjs')], { env })
  // The file exists only when the script has called the fake adb; otherwise this read throws and
  // the test fails.
  const given = readFileSync(join(sdk, 'given'), 'utf8')
  // Shows that the environment was really recorded, so that the missing names below mean
  // something.
  expect(given).toContain(`ANDROID_HOME=${sdk}`)
  expect(given).not.toContain('RANVIK_')
})

test('builds with other settings have another cache, since the settings are written into the code', async () => {
  const cacheOf = async (environment: Record<string, string>) => {
    // Needed for each load within this one test: without it the second import would return the
    // first module with its old cache version.
    vi.resetModules()
    for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value)
    return (await import('../metro.config.js')).default.cacheVersion
  }
  const first = await cacheOf({ RANVIK_API_BASE_URL: 'https://one.example' })
  expect(await cacheOf({ RANVIK_API_BASE_URL: 'https://two.example' })).not.toBe(first)
  // Going back to the first address must give the first version again, so a value that merely
  // differs on every load would not pass.
  expect(await cacheOf({ RANVIK_API_BASE_URL: 'https://one.example' })).toBe(first)
})
