// npm run release: builds the Android app as its users get it, signed with the operator's key.
import { existsSync } from 'node:fs'
import { resolve } from 'node:path'
import { ensurePackages, giveUp, root, run, tool } from './setup.mjs'

ensurePackages()
const sdk = process.env.ANDROID_HOME ?? process.env.ANDROID_SDK_ROOT
if (!sdk || !existsSync(sdk)) giveUp('The Android SDK was not found: install it and set ANDROID_HOME to its folder.')
const settings = { EXPO_PUBLIC_DEVELOPMENT: '0', EXPO_NO_TELEMETRY: '1', CI: '1' }
// Gradle would look for it from a folder of its own.
if (process.env.RANVIK_KEYSTORE) settings.RANVIK_KEYSTORE = resolve(process.env.RANVIK_KEYSTORE)
// The others are those of computers.
const processors = '-PreactNativeArchitectures=armeabi-v7a,arm64-v8a'
const built =
  (await run(tool('expo'), ['prebuild', '--platform', 'android', '--no-install', '--clean'], settings)) &&
  (await run('sh', ['android/gradlew', '--project-dir', 'android', ':app:assembleRelease', processors], settings))
if (!built) giveUp('The release was not built; the reason stands above.')
console.log(`\n${root}android/app/build/outputs/apk/release/app-release.apk`)
