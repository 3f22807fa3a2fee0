// npm run android: builds the app and starts it on the connected phone, with the local server at hand.
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { ensurePackages, giveUp, run, tool, withoutDeployment } from './setup.mjs'

ensurePackages()
process.env = withoutDeployment()
const sdk = process.env.ANDROID_HOME ?? process.env.ANDROID_SDK_ROOT
if (!sdk || !existsSync(sdk)) giveUp('The Android SDK was not found: install it and set ANDROID_HOME to its folder.')
// The phone reaches the local server of this machine (npm start) under its own loopback address.
const reachable = await run(join(sdk, 'platform-tools/adb'), ['reverse', 'tcp:8000', 'tcp:8000'])
if (!reachable) giveUp('No phone is connected, or it does not allow USB debugging.')
const settings = { EXPO_PUBLIC_DEVELOPMENT: '1', EXPO_NO_TELEMETRY: '1' }
process.exit((await run(tool('expo'), ['run:android'], settings)) ? 0 : 1)
