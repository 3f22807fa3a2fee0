import { execFileSync } from 'node:child_process'
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { root, TEST_RELEASE, tool } from '../scripts/setup.mjs'

const at = (path: string) => join(root, path)

/** All scripts of a build as one text; a phone's bytecode keeps its texts readable. */
const scriptsOf = (build: string) =>
  readdirSync(at(build), { recursive: true, encoding: 'utf8' })
    .filter((name) => /\.(js|hbc)$/.test(name))
    .map((name) => readFileSync(at(`${build}/${name}`), 'latin1'))
    .join('\n')

/** A text of each tool for development, which only that tool holds. */
const DEVELOPMENT_ONLY = { desk: 'ranvikDesk', gallery: 'SS3 08:24:16', 'local chat': '/api/chat-service' }

test.each(Object.entries(DEVELOPMENT_ONLY))('release builds hold nothing of the %s', (_, text) => {
  const builds = ['build/web', 'build/release-web', 'build/android']
  expect(builds.filter((build) => scriptsOf(build).includes(text))).toEqual(['build/web'])
})

test('the Android project asks for what the app uses and for nothing else', () => {
  const project = mkdtempSync(join(tmpdir(), 'ranvik-android-'))
  for (const name of ['app.config.ts', 'assets', 'package.json', 'plugins', 'public', 'tsconfig.json']) {
    cpSync(at(name), join(project, name), { recursive: true })
  }
  symlinkSync(at('node_modules'), join(project, 'node_modules'))
  execFileSync(tool('expo'), ['prebuild', '--platform', 'android', '--no-install'], {
    cwd: project,
    env: { ...process.env, ...TEST_RELEASE, CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' },
  })
  const manifest = readFileSync(join(project, 'android/app/src/main/AndroidManifest.xml'), 'utf8')
  const gradle = readFileSync(join(project, 'android/app/build.gradle'), 'utf8')
  const properties = readFileSync(join(project, 'android/gradle.properties'), 'utf8')
  const licences = readFileSync(join(project, 'android/app/src/main/assets/licences.txt'), 'utf8')
  rmSync(project, { recursive: true })

  const permissions = [...manifest.matchAll(/<uses-permission android:name="android\.permission\.(\w+)"([^>]*)>/g)]
  const named = (removed: boolean) =>
    permissions.filter(([, , rest]) => rest?.includes('tools:node="remove"') === removed).map(([, name]) => name)
  expect(named(true)).toEqual([
    'ACTIVITY_RECOGNITION',
    'FOREGROUND_SERVICE',
    'FOREGROUND_SERVICE_MEDIA_PLAYBACK',
    'RECORD_AUDIO',
    'SYSTEM_ALERT_WINDOW',
    'USE_BIOMETRIC',
    'USE_FINGERPRINT',
  ])
  expect(named(false)).toEqual(expect.arrayContaining(['ACCESS_FINE_LOCATION', 'CAMERA', 'POST_NOTIFICATIONS']))
  expect(named(false)).not.toContain('ACCESS_BACKGROUND_LOCATION')
  expect(manifest).toContain('android:usesCleartextTraffic="true"')
  expect(manifest).toContain('android:enableOnBackInvokedCallback="false"')
  for (const scheme of ['ranvik', 'amapuri', 'baidumap', 'qqmap']) {
    expect(manifest).toContain(`android:scheme="${scheme}"`)
  }
  const activities = [...manifest.matchAll(/<(activity|service|receiver|provider) [^>]*>/g)].map(([tag]) => tag)
  expect(activities.filter((tag) => tag.includes('exported="true"'))).toEqual([
    expect.stringContaining('android:name=".MainActivity"'),
  ])
  expect(properties).toContain('expo.camera.barcode-scanner-enabled=false')
  const { dependencies } = JSON.parse(readFileSync(at('package.json'), 'utf8'))
  const unnamed = Object.keys(dependencies).filter((name) => !licences.includes(`${name}\n`))
  expect(unnamed, 'run node scripts/licences.mjs').toEqual([])

  // A release has a key of its own, or none is made.
  const [, release] = gradle.split(/\n {4}buildTypes \{[\s\S]*?\n {8}release \{/)
  expect(release).toMatch(/^[^}]*signingConfig signingConfigs\.release/)
  expect(gradle).toMatch(/packageRelease[\s\S]*throw new GradleException\("A release is signed with a key of your own/)
  expect(gradle).toMatch(/applicationId 'com\.ranvik\.mobile'[\s\S]*versionCode 85[\s\S]*versionName "1\.18\.0"/)
})
