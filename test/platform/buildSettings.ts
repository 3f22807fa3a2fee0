// A development build that talks to the local server of its test file, see test/devServer.ts.

import { version } from '../../package.json'
import { devServer } from '../devServer'

export const buildSettings = {
  versionName: version,
  androidVersionCode: 85,
  packageId: 'com.ranvik.mobile',
  extra: {
    apiBaseUrl: devServer().url,
    releaseFallbackBaseUrl: 'https://www.ranvik-test.example',
    productionDomain: 'ranvik.example',
    testDomain: 'ranvik-test.example',
  } as Record<string, unknown>,
}

export const platformName = 'android'
export const systemVersion = '35'
export const deviceModel = { brand: 'Xiaomi', model: '23127PN0CC' }
export const pageOrigin = null
